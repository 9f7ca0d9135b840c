/** Key paths: the names under which all keyframe lists of a clip are found, those of its masks too. */

import { MASK_KEY_PROPS, type MaskKeyProp } from '../layers/mask.ts';
import type { Clip } from '../project.ts';
import type { ExtraPropId } from './extraProps.ts';
import type { Keyframe, KeyMap, KeyProp } from './keyframes.ts';

type MaskPath = `mask:${string}:${MaskKeyProp}`;
export type KeyPath = KeyProp | 'volume' | ExtraPropId | MaskPath;

export function maskPath(maskId: string, prop: MaskKeyProp): MaskPath {
  return `mask:${maskId}:${prop}`;
}

export function parseMaskPath(path: string): { maskId: string; prop: MaskKeyProp } | null {
  const [, maskId, name] = /^mask:(.*):(.*)$/.exec(path) ?? [];
  const prop = MASK_KEY_PROPS.find((known) => known === name);
  return maskId !== undefined && prop ? { maskId, prop } : null;
}

/** The keyframes of a property, wherever the clip keeps them. */
export function listOf(clip: Clip | undefined, path: string): Keyframe[] | undefined {
  const masked = parseMaskPath(path);
  if (masked) return clip?.masks?.find(({ id }) => id === masked.maskId)?.keys?.[masked.prop];
  return clip?.keys?.[path];
}

/** Stores a property's keyframes on a draft; without any the path goes, and with the last path the `keys` map. */
export function putList(clip: Clip, path: string, list: Keyframe[] | undefined): void {
  const masked = parseMaskPath(path);
  const owner: { keys?: Partial<KeyMap> } | undefined = masked
    ? clip.masks?.find(({ id }) => id === masked.maskId)
    : clip;
  if (!owner) return;
  const name = masked?.prop ?? path;
  const keys = { ...owner.keys };
  if (list?.length) keys[name] = list;
  else delete keys[name];
  if (Object.values(keys).some((kept) => kept?.length)) owner.keys = keys;
  else delete owner.keys;
}
