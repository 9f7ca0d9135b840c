/** Another AI application edits the open project, from the press that links it to the program's end. */

import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { expect, it, onTestFinished } from 'vitest';
import { lavfiInput, makeMedia, mediaFolder } from '#main/media/testMedia.ts';
import { type Program, startProgram } from './program.ts';
import { installRecogniser } from './recogniser.ts';

/**
 * The program gets this path through an environment variable, and startLinked reads the server
 * entry back from it, so both have to use this one constant.
 */
const SETTINGS = join(mediaFolder, 'claude.json');

/** Starts the program, and links an application to it as its user would. */
async function startLinked(data?: string): Promise<Program & { client: Client }> {
  // SETTINGS is pasted between single quotes into a line of code, so the path must hold neither a
  // single quote nor a backslash.
  const program = await startProgram(data, `process.env.ZAVEREL_CLAUDE_CONFIG = '${SETTINGS}'`);
  const { page } = program;
  // The buttons below are found by their English names, so the language has to be set before the
  // first click.
  await page.evaluate(() => __zaverel.setLang('en'));
  await page.getByRole('button', { name: 'Claude' }).click();
  await page.getByRole('button', { name: 'Open the door' }).click();
  await page.getByRole('button', { name: "Link Claude's app" }).click();
  // The settings file is read next. Without this wait, the test could read it before the entry is
  // there.
  await page.getByText('Added.').waitFor();

  const client = new Client({ name: 'test', version: '1' });
  // This is registered before connecting, so that the client is closed even when the connection or
  // a later step fails.
  onTestFinished(() => client.close());
  // The command comes from the entry that the program wrote, so the test connects with what a
  // linked application would find, not with a command of its own.
  await client.connect(new StdioClientTransport(JSON.parse(readFileSync(SETTINGS, 'utf8')).mcpServers.qirvane));
  return { ...program, client };
}

it('an application that is linked and let in works in the project, until the program ends', async () => {
  const { page, data, host, end, client } = await startLinked();
  // The whole answer becomes one string, so a check can look for words in a result and in a
  // refusal alike.
  const call = async (name: string, args = {}) => JSON.stringify(await client.callTool({ name, arguments: args }));

  // This reads the page's own state instead of the tool's answer, which proves that a call has
  // reached the open project.
  const texts = () =>
    page.evaluate(() => Object.values(__zaverel.get().project.clips).map(({ text }) => text?.content));
  await call('add_text', { text: 'مرحبا' });
  expect(await texts()).toEqual(['مرحبا']);
  await page.getByRole('listitem').getByText('add_text').waitFor();
  await call('undo');
  expect(await texts()).toEqual([]);
  const { tools } = await client.listTools();
  // Calls without arguments may well be refused here. The check is only that each listed name is
  // known. Some calls may change the project, so the steps after this don't count its clips.
  for (const { name } of tools) expect(await call(name)).not.toContain('unknown tool');

  // The call waits until the person lets go, and the page ends before that.
  await page.evaluate(() => __zaverel.beginGesture());
  // This isn't awaited, because the answer can't come while the gesture lasts. Waiting here would
  // keep the test from ever reaching the reload.
  const lost = call('get_project');
  await page.getByText('Claude is working:').waitFor();
  await page.reload();
  expect(await lost).toContain('loaded anew');
  // The new page needs a moment before it can answer, hence the poll.
  await expect.poll(() => call('get_project')).toContain('clips');

  // The client's own process outlives the program here, and it is the one that has to say that the
  // door is shut.
  host.kill('SIGTERM');
  await expect.poll(() => call('get_project')).toContain('door is shut');
  // This is checked once, without a poll, so the file must be gone by the time a call hears that
  // the door is shut.
  expect(existsSync(join(data, 'ai-door.json'))).toBe(false);
  await client.close();
  // The signal has already told the program to stop, so the function handed over here has nothing
  // to do.
  await end(() => {});
});

type Args = Record<string, unknown>;

// Two collections carry this test: `left` holds the tools not called yet, and `refused` the calls
// that failed. The calls share one project, and later ones use the ids that earlier ones returned.
it('an application does with every tool what it is for', async () => {
  const data = join(mediaFolder, 'tools');
  // The recogniser goes into the data folder before the program starts with that folder.
  // `zoom_on_words` below asks for one of these words.
  installRecogniser(data, ['first', 'um', 'word']);
  const picture = lavfiInput('testsrc2=s=320x180:r=25:d=3');
  // The tone sounds for the first 0.4 of each second and is silent for the other 0.6. Three
  // seconds give three bursts, as many as the recogniser has words.
  const talk = makeMedia('talk.mp4', ...picture, ...lavfiInput(`aevalsrc='0.4*sin(1500*t)*lt(mod(t,1),0.4)':d=3`));
  // A hit comes every half second and fades fast: after 0.1 seconds it has e^-2, about 14 %, of
  // its strength. Ten seconds hold 20 hits.
  const beat = makeMedia('beat.wav', ...lavfiInput(`aevalsrc='0.8*sin(400*t)*exp(-20*mod(t,0.5))':d=10`));
  const photo = makeMedia('photo.png', ...lavfiInput('color=red:s=320x180'), '-frames:v', '1');
  const { client } = await startLinked(data);
  const left = new Set((await client.listTools()).tools.map(({ name }) => name));
  // A tool that is added or removed changes this number. A new one also needs a call below, since
  // `left` must be empty at the end.
  expect(left.size).toBe(64);
  const refused: string[] = [];
  const call = async (name: string, args: Args = {}) => {
    // The name is struck off before the answer comes, so a refused tool counts as called. The
    // refusal itself is kept in `refused`.
    left.delete(name);
    const { content, isError } = await client.callTool({ name, arguments: args });
    const [{ text }] = content as [{ text: string }];
    if (isError) refused.push(`${name}: ${text}`);
    // A refusal gives an empty object, so the calls go on and one run shows all refusals. An
    // answer that isn't a refusal must be JSON, or parsing it fails the test.
    return isError ? {} : JSON.parse(text);
  };
  const clipOf = async (name: string, args: Args): Promise<string> => (await call(name, args)).clip_id;

  const { media_ids } = await call('import_media', { paths: [talk, photo, beat] });
  await call('list_media');
  // The ids are taken in the order of the paths above: talk, photo, beat.
  const [film, still, music] = media_ids;
  const clip_id = await clipOf('add_media_clip', { media_id: film });
  const second = await clipOf('add_media_clip', { media_id: film });
  const card = await clipOf('add_media_clip', { media_id: still, time: 1 });
  const text = await clipOf('add_text', { text: 'One two', time: 0 });
  const heart = await clipOf('add_icon', { name: 'heart', time: 0 });
  const { nodes } = await call('add_color_node', { target: clip_id, exposure: 0.2 });
  const { node } = nodes.at(-1);
  const { clips } = await call('get_project');
  const { track: track_id } = clips.find(({ id }: { id: string }) => id === clip_id);

  // The order matters, because each call finds what the ones before it left. The text is moved to
  // 20 and trimmed to 21 before it is split at 20.5, and `undo` needs the deletion before it. The
  // music clip is the exception: it is added while this list is being built, so before the first
  // call in it.
  const calls: [name: string, args?: Args][] = [
    ['get_speech'],
    ['add_captions', { words_per_line: 1 }],
    ['zoom_on_words', { clip_id, words: ['word'] }],
    ['set_audio', { clip_id, clean_voice: 1 }],
    ['get_beats', { clip_id: await clipOf('add_media_clip', { media_id: music, time: 0 }) }],
    ['add_sound_effect', { sound: 'pop-bubble', time: 1 }],
    ['list_looks'],
    ['set_color', { clip_id, look: 'cinema' }],
    ['get_color_nodes', { target: clip_id }],
    ['set_color_node', { target: clip_id, node, saturation: -0.5 }],
    ['arrange_color_nodes', { target: clip_id, node, action: 'duplicate' }],
    ['copy_color_nodes', { from: clip_id, to: [second] }],
    ['auto_balance', { target: second }],
    ['match_reference', { target: second, path: photo }],
    ['list_references'],
    ['look_at', { what: 'viewer', time: 0.5 }],
    ['list_effects', { kind: 'ui' }],
    ['search_icons', { query: 'heart' }],
    ['set_clip', { clip_id: card, scale: 0.5 }],
    ['edit_text', { clip_id: text, text: 'One three' }],
    ['set_text_look', { clip_id: text, mark_words: ['three'] }],
    ['set_animation', { clip_id: text, in: 'typewriter' }],
    ['set_keyframes', { clip_id: text, prop: 'opacity', keys: [{ time: 0, value: 0 }] }],
    ['apply_motion', { clip_id: card, motion: 'kenBurns' }],
    ['set_photo_frame', { clip_id: card, style: 'none' }],
    ['add_ui_piece', { kind: 'counter', number: 5 }],
    ['add_glass', { text: 'Glass' }],
    ['add_text3d', { text: 'Gold' }],
    ['add_carousel', { media_ids: [film, still] }],
    ['add_split_screen', { media_ids: [film, still] }],
    ['add_adjustment_layer', { look: 'cinema' }],
    ['set_transition', { clip_ids: [second], kind: 'blur' }],
    ['seek', { time: 0.5 }],
    ['pin_to_surface', { clip_id: heart, video_id: clip_id, corners: [0.1, 0.1, 0.4, 0.1, 0.4, 0.5, 0.1, 0.5] }],
    ['pin_to_surface', { clip_id: heart, off: true }],
    ['follow_face', { clip_id: heart }],
    ['follow_face', { clip_id: heart, off: true }],
    ['behind_person', { clip_id: heart, on: true }],
    ['behind_person', { clip_id: heart, on: false }],
    ['cut_out', { clip_id, keep: 'person' }],
    ['cut_out', { clip_id, keep: null }],
    ['retouch_face', { clip_id, eyes: 0.5 }],
    ['retouch_face', { clip_id, off: true }],
    ['skin', { clip_id, off: true }],
    ['lock_face', { clip_id }],
    ['lock_face', { clip_id, off: true }],
    ['stabilise', { clip_id }],
    ['stabilise', { clip_id, off: true }],
    ['chroma_key', { clip_id, color: 'green' }],
    ['add_marker', { time: 1 }],
    ['clean_cut', { clip_id, lang: 'en' }],
    // The cut has moved what comes after it.
    ['get_project'],
    ['move_clip', { clip_id: text, start: 20 }],
    ['trim_clip', { clip_id: text, end: 21 }],
    ['split_clip', { clip_id: text, time: 20.5 }],
    ['cut_time', { ranges: [{ start: 10, end: 11 }] }],
    ['close_gaps', { track_id }],
    ['delete_clips', { clip_ids: [card] }],
    ['undo'],
    ['redo'],
    ['set_project', { aspect: '9:16' }],
    ['export_video', { path: join(mediaFolder, 'film.mp4'), end: 0.1, height: 90 }],
  ];
  for (const [name, args] of calls) await call(name, args);
  // This comes before the three calls that have to fail, so that the count below is theirs alone.
  expect(refused).toEqual([]);
  expect(existsSync(join(mediaFolder, 'film.mp4'))).toBe(true);

  // There is no template of the person's own, and nothing at that address.
  await call('add_text_template', { template: 'none' });
  await call('list_link', { url: 'http://127.0.0.1:9/a.mp4' });
  await call('import_from_link', { url: 'http://127.0.0.1:9/a.mp4' });
  expect(refused).toHaveLength(3);
  expect([...left]).toEqual([]);
});
