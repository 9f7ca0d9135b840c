/**
 * The door, through which other AI applications call the assistant's tools. The host receives the calls
 * (`main/assistant`); this half runs them and keeps a log.
 */

import { create } from 'zustand';
import type { ConnectorEntry, DoorCall, DoorState } from '#shared/ai.ts';
import type { AssistantPicture } from '#window/jobs/assistantPictures.ts';
import { storedFlag } from '#window/state/storage.ts';
import { api, reasonOf } from '#window/state/store.ts';
import { newCaller, noteAnswered } from './caller.ts';

const LONGEST_LOG = 60;

/** Whoever calls through the door. */
const caller = newCaller('door');

/** Whether the person left the door open. */
const storedDoor = storedFlag('qirvane.aiDoor');

/** A call that has ended. */
export type DoorEntry = {
  id: string;
  /** In milliseconds since 1970. */
  at: number;
  tool: string;
  ok: boolean;
  /** What was done, or why it wasn't. */
  line: string;
  /** What the application was shown. */
  images: AssistantPicture[];
};

type Door = DoorState & {
  /** The tool that was called last, until a call ends. */
  busy: string | null;
  /** The newest comes first. */
  log: DoorEntry[];
  /** Whether its dialog is open. */
  shown: boolean;
};

export const useDoor = create<Door>()(() => ({ open: false, port: 0, busy: null, log: [], shown: false }));

export async function setDoor(on: boolean): Promise<void> {
  useDoor.setState(await (on ? api.doorOpen() : api.doorClose()));
  storedDoor.write(on);
}

/** Starts answering calls, and opens the door again if the person left it open. Returns a function that ends this. */
export function startDoor(): () => void {
  const stop = api.onDoorCall(answer);
  reopen().catch((error) => console.error('The door stays shut:', error));
  return stop;
}

async function reopen(): Promise<void> {
  const state = await api.doorState();
  useDoor.setState(state);
  if (storedDoor.read() && !state.open && !api.isTest) await setDoor(true);
}

export async function answer({ id, tool, args }: DoorCall): Promise<void> {
  useDoor.setState({ busy: tool });
  try {
    const { runTool } = await import('./runTool.ts');
    const { result, line, images = [] } = await runTool(tool, args, caller);
    noteAnswered(caller);
    const pictures = images.map(({ type, data }) => ({ type, data }));
    api.doorReply({ id, ok: true, result, ...(pictures.length > 0 && { images: pictures }) });
    addToLog({ id, at: Date.now(), tool, ok: true, line, images });
  } catch (error) {
    const line = reasonOf(error);
    noteAnswered(caller);
    api.doorReply({ id, ok: false, error: line });
    addToLog({ id, at: Date.now(), tool, ok: false, line, images: [] });
  }
}

function addToLog(entry: DoorEntry): void {
  useDoor.setState((door) => ({ busy: null, log: [entry, ...door.log].slice(0, LONGEST_LOG) }));
}

/** What a person types in a terminal to make the door known to Claude Code. */
export function commandLine({ command, args, env }: ConnectorEntry): string {
  const settings = Object.entries(env).map(([name, value]) => `-e ${name}=${value}`);
  return ['claude mcp add qirvane', ...settings, '--', ...[command, ...args].map(quoteWord)].join(' ');
}

/** Puts a word in quotes for a shell, which still reads some signs inside of them. */
function quoteWord(word: string): string {
  return `"${word.replace(/["\\$`]/g, '\\$&')}"`;
}
