// Leads an AI application to the editor that is open on this computer. The application starts this script and speaks
// the Model Context Protocol with it: a JSON message a line, on the standard input and output. Calls go on to the
// editor's door, whose file in the data folder tells where it is; `--data` names that folder.
import { readFileSync, watchFile } from 'node:fs';
import { request } from 'node:http';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

const VERSIONS = ['2025-11-25', '2025-06-18', '2025-03-26', '2024-11-05'];

/** Between two signs of life of a long call, in milliseconds. Without any, many applications give up after a minute. */
const BETWEEN_NEWS = 10_000;

const SHUT =
  'Qirvane’s door is shut. Ask the person to open Qirvane, press “Claude” at the top of its window and then “Open the door”.';

const folder = process.argv[process.argv.indexOf('--data') + 1] ?? '';
const doorFile = join(folder, 'ai-door.json');
const toolsFile = join(folder, 'ai-door-tools.json');

/** What gives up each call under way, by the id of its message. */
const running = new Map();

function send(message) {
  process.stdout.write(`${JSON.stringify({ jsonrpc: '2.0', ...message })}\n`);
}

/** Null for a file that isn't there. */
function readJson(path) {
  try {
    return JSON.parse(readFileSync(path, 'utf8'));
  } catch {
    return null;
  }
}

/** The door's answer. It may take an hour, which `fetch` wouldn't wait. */
function ask(call, signal) {
  return new Promise((resolve, reject) => {
    const door = readJson(doorFile);
    if (!door) return reject(new Error(SHUT));
    const { port, key } = door;
    const headers = { 'content-type': 'application/json', 'x-qirvane-key': key };
    const options = { method: 'POST', headers, agent: false, signal };
    const question = request(`http://127.0.0.1:${port}/call`, options, async (answer) => {
      try {
        let text = '';
        answer.setEncoding('utf8');
        for await (const piece of answer) text += piece;
        resolve(JSON.parse(text));
      } catch {
        reject(new Error('Qirvane ended during the call.'));
      }
    });
    // A program that was killed leaves its door's file.
    question.on('error', (error) => {
      const isShut = 'code' in error && error.code === 'ECONNREFUSED';
      reject(new Error(isShut ? SHUT : `Qirvane ended during the call: ${error.message}`));
    });
    question.end(JSON.stringify(call));
  });
}

/** What the application's model reads. */
function told(text) {
  return { type: 'text', text };
}

/** Null for a call that was given up. */
async function callTool(id, { name, arguments: args, _meta }) {
  const stop = new AbortController();
  running.set(id, stop);
  const progressToken = _meta?.progressToken;
  let progress = 0;
  const news = setInterval(() => {
    if (progressToken === undefined) return;
    send({ method: 'notifications/progress', params: { progressToken, progress: ++progress } });
  }, BETWEEN_NEWS);
  try {
    const { ok, result, images = [], error } = await ask({ tool: name, args }, stop.signal);
    if (!ok) throw new Error(error);
    const pictures = images.map(({ type, data }) => ({ type: 'image', mimeType: type, data }));
    return { content: [told(JSON.stringify(result ?? null)), ...pictures] };
  } catch (error) {
    return stop.signal.aborted ? null : { content: [told(error.message)], isError: true };
  } finally {
    clearInterval(news);
    running.delete(id);
  }
}

/** What answers each request. */
const METHODS = new Map(
  Object.entries({
    initialize: (_, params) => ({
      protocolVersion: VERSIONS.find((version) => version === params.protocolVersion) ?? VERSIONS[0],
      capabilities: { tools: { listChanged: true } },
      serverInfo: { name: 'qirvane', title: 'Qirvane', version: '1.0.0' },
    }),
    ping: () => ({}),
    'tools/list': () => ({ tools: readJson(toolsFile)?.tools ?? [] }),
    'tools/call': callTool,
  }),
);

/** The first opening of the door writes the tools, and so does one by a newer version of the editor. */
function watchTools() {
  watchFile(toolsFile, { interval: 2000 }, ({ mtimeMs }) => {
    if (mtimeMs > 0) send({ method: 'notifications/tools/list_changed' });
  });
}

async function hear(line) {
  if (!line.trim()) return;
  let message;
  try {
    message = JSON.parse(line);
  } catch {
    return send({ id: null, error: { code: -32700, message: 'not JSON' } });
  }
  const { id, method, params } = message ?? {};
  if (method === 'notifications/initialized') watchTools();
  if (method === 'notifications/cancelled') running.get(params?.requestId)?.abort();
  // Other notes and answers want nothing.
  if (id === undefined || method === undefined) return;
  const answer = METHODS.get(method);
  if (!answer) return send({ id, error: { code: -32601, message: `unknown method ${method}` } });
  const result = await answer(id, params ?? {});
  if (result) send({ id, result });
}

createInterface({ input: process.stdin })
  .on('line', hear)
  // The application has ended.
  .on('close', () => process.exit());
