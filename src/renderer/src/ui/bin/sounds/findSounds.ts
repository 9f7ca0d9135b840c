/** Which sounds the panel lists: all, favourites, the user's own or one kind, and of those what is searched for. */

import { type MadeSound, SFX } from '#shared/sound/effects.ts';
import { PACK_SOUNDS, type PackSound } from '#shared/sound/pack.ts';
import type { MySound, SfxKind } from '#shared/sound/sfx.ts';
import type { Lookup } from '#window/i18n/index.ts';

export type SoundFilter = 'all' | 'favs' | 'mine' | SfxKind;

type Search = {
  filter: SoundFilter;
  query: string;
  /** The keys of the favourites. */
  favs: ReadonlySet<string>;
  mySounds: readonly MySound[];
  t: Lookup;
};

type Found = { own: MySound[]; made: MadeSound[]; pack: PackSound[] };

/** The key of a sound: in the list of favourites, and in `useCurrent`. */
export function favKey(sound: { id: string } | { path: string }): string {
  return 'id' in sound ? sound.id : `my:${sound.path}`;
}

export function findSounds({ filter, query, favs, mySounds, t }: Search): Found {
  const needle = query.trim().toLowerCase();
  const words = needle.split(/\s+/);
  const inFilter = (sound: MadeSound | PackSound | MySound) => {
    if (filter === 'favs') return favs.has(favKey(sound));
    return filter === 'all' || filter === 'mine' || sound.kind === filter;
  };
  const inLibrary = (sound: MadeSound | PackSound) => {
    if (filter === 'mine' || !inFilter(sound)) return false;
    const { name, tags = '', kind } = sound;
    const text = `${name.ar} ${name.en} ${tags} ${t(`sfx_${kind}`)} ${kind}`.toLowerCase();
    return words.every((word) => text.includes(word));
  };
  return {
    own: mySounds.filter(
      (sound) =>
        inFilter(sound) && `${sound.name} ${t(`sfx_${sound.kind}`)} ${sound.kind}`.toLowerCase().includes(needle),
    ),
    made: SFX.filter(inLibrary),
    pack: PACK_SOUNDS.filter(inLibrary),
  };
}
