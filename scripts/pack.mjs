// Makes the sound files of the shipped pack anew: node scripts/pack.mjs
import { spawnSync } from 'node:child_process';
import { mkdirSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { runnerImport } from 'vite';

const root = fileURLToPath(new URL('..', import.meta.url));
const folder = join(root, 'resources/sfx/varnick');

/** @template T @param {string} path @returns {Promise<T>} */
async function load(path) {
  const { module } = await runnerImport(join(root, path), { root, configFile: false, logLevel: 'error' });
  return /** @type {T} */ (module);
}

/** @type {[typeof import('../src/shared/sound/pack.ts'), typeof import('../src/shared/sound/synth.ts'), typeof import('../src/shared/sound/wav.ts'), typeof import('./packRecipes.ts')]} */
const [{ PACK_SOUNDS }, { finish, withSilentEnd }, { RATE, wavBytes }, { packSound }] = await Promise.all([
  load('src/shared/sound/pack.ts'),
  load('src/shared/sound/synth.ts'),
  load('src/shared/sound/wav.ts'),
  load('scripts/packRecipes.ts'),
]);

// With these options, the same sounds make the same bytes.
const OGG = ['-map_metadata', '-1', '-fflags', '+bitexact', '-flags:a', '+bitexact', '-c:a', 'libvorbis'];

/** Clicks lose their edge at the quality that is enough for the rest. @param {number} samples */
const quality = (samples) => (samples < 0.25 * RATE ? '6' : '2');

/** In decibels: encoding can raise a peak by 2 dB, and sounds that ring seem louder than a short knock. */
const PEAK = -2;
const LOUDEST = -15;

/** The level of a sound's first 0.4 s. @param {Float32Array} samples */
function loudness(samples) {
  const span = 0.4 * RATE;
  return 10 * Math.log10(samples.subarray(0, span).reduce((sum, sample) => sum + sample ** 2, 0) / span);
}

/** @param {import('../src/shared/sound/wav.ts').Stereo} sound */
function levelled(sound) {
  const finished = finish(sound, PEAK);
  return finish(sound, PEAK - Math.max(0, loudness(finished[0]) - LOUDEST));
}

/** @type {Map<string, number>} */
const made = new Map();
for (const { file } of PACK_SOUNDS) {
  const family = file.replace(/_?\d+\.ogg$/, '');
  const place = made.get(family) ?? 0;
  made.set(family, place + 1);
  const path = join(folder, file);
  mkdirSync(dirname(path), { recursive: true });
  const sound = levelled(packSound(family, place));
  const args = ['-v', 'error', '-y', '-f', 'wav', '-i', 'pipe:0', ...OGG, '-q:a', quality(sound[0].length), path];
  const { status, stderr } = spawnSync('ffmpeg', args, { input: wavBytes(withSilentEnd(sound)), encoding: 'utf8' });
  if (status !== 0) throw new Error(`${file} could not be written: ${stderr}`);
}
console.log(`${PACK_SOUNDS.length} sounds in ${folder}`);
