/** Converts HDR pictures to SDR, which every screen can show. */

import { type LutData, makeLut } from '#shared/color/lut.ts';
import { serializeCube } from '#shared/color/lutFiles.ts';
import { dataPath } from '../folders.ts';
import { fileExists, writeWhole } from '../wholeFile.ts';

/** Transfer functions, by ffprobe's names: PQ and HLG. They return light. */
const TO_LIGHT: Record<string, (r: number, g: number, b: number) => Light> = {
  smpte2084: (r, g, b) => [fromPq(r), fromPq(g), fromPq(b)],
  'arib-std-b67': fromHlg,
};

/** Candela per square metre, red, green and blue as in BT.2020. */
type Light = [number, number, number];

/** How bright white paper is in HDR pictures. Lamps and the sky are brighter. */
const WHITE = 203;

function fromPq(signal: number): number {
  const root = signal ** (32 / 2523);
  return 10_000 * (Math.max(0, root - 107 / 128) / (2413 / 128 - (2392 / 128) * root)) ** (8192 / 1305);
}

/** Light as on a screen of 1000 candela. */
function fromHlg(r: number, g: number, b: number): Light {
  const scene = [r, g, b].map((signal) =>
    signal <= 0.5 ? signal ** 2 / 3 : (Math.exp((signal - 0.55991073) / 0.17883277) + 0.28466892) / 12,
  ) as Light;
  const luminance = 0.2627 * scene[0] + 0.678 * scene[1] + 0.0593 * scene[2];
  return scene.map((light) => 1000 * light * luminance ** 0.2) as Light;
}

/** Light up to here stays as it is, and brighter light is compressed. White is 1. */
const KNEE = 0.75;

function compressHighlights(light: number): number {
  return light <= KNEE ? light : 1 - (1 - KNEE) * Math.exp((KNEE - light) / (1 - KNEE));
}

/** sRGB. */
function toSignal(light: number): number {
  return light <= 0.0031308 ? 12.92 * Math.max(0, light) : 1.055 * light ** (1 / 2.4) - 0.055;
}

const SIZE = 49;

function tableFor(transfer: string): LutData {
  const toLight = TO_LIGHT[transfer]!;
  const last = SIZE - 1;
  return makeLut(SIZE, (red, green, blue, out) => {
    const [r, g, b] = toLight(red / last, green / last, blue / last).map((light) => light / WHITE) as Light;
    // BT.2020 to BT.709.
    out[0] = 1.6605 * r - 0.5876 * g - 0.0728 * b;
    out[1] = -0.1246 * r + 1.1329 * g - 0.0083 * b;
    out[2] = -0.0182 * r - 0.1006 * g + 1.1187 * b;
    // One factor for all three keeps the hue.
    const brightest = Math.max(out[0], out[1], out[2], 1e-6);
    const factor = compressHighlights(brightest) / brightest;
    for (const channel of [0, 1, 2] as const) out[channel] = toSignal(out[channel] * factor);
  });
}

/**
 * Filters that convert HDR to SDR, for use between "scale" and the output's colour options. They end in RGB. Empty when
 * the picture isn't HDR.
 */
export async function hdrFilters(transfer = ''): Promise<string> {
  if (!(transfer in TO_LIGHT)) return '';
  const path = dataPath('cache', `${transfer}.cube`);
  if (!(await fileExists(path))) await writeWhole(path, serializeCube(tableFor(transfer), transfer));
  return `,format=gbrp16le,lut3d=file=${escapeForFilter(path)}:interp=tetrahedral,scale=flags=bicubic`;
}

/** Escapes a text for a filter's option. ffmpeg unescapes it twice. */
function escapeForFilter(text: string): string {
  return text.replace(/[\\':]/g, '\\$&').replace(/[\\'[\],;]/g, '\\$&');
}
