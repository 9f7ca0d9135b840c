/**
 * The system's dialogs, shown by zenity.
 *
 * Under test (ZAVEREL_TEST=1) none appears. A test gives each answer beforehand by calling `answerDialog` in the page with
 * what the dialog is to answer, such as `{ canceled: false, filePaths: ['/a.mp4'] }`; one without an answer is cancelled.
 */

import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { extname } from 'node:path';

type FileOptions = {
  title?: string;
  defaultPath?: string;
  filters?: { name: string; extensions: string[] }[];
  properties?: string[];
};

type MessageOptions = { message: string; detail?: string; title?: string; buttons?: string[]; cancelId?: number };

/** The window may be left out. */
type Given<T> = [options: T] | [window: object, options: T];

const isTest = process.env.ZAVEREL_TEST === '1';
const answers: object[] = [];

export function answerNextDialog(answer: unknown): void {
  if (isTest && typeof answer === 'object' && answer) answers.push(answer);
}

export const dialog = {
  async showOpenDialog(...given: Given<FileOptions>): Promise<{ canceled: boolean; filePaths: string[] }> {
    if (isTest) return { canceled: true, filePaths: [], ...answers.shift() };
    const options = optionsOf(given);
    const args = fileArgs(options);
    if (options.properties?.includes('multiSelections')) args.push('--multiple', '--separator=\n');
    if (options.properties?.includes('openDirectory')) args.push('--directory');
    const filePaths = (await choose(args)).split('\n').filter(Boolean);
    return { canceled: filePaths.length === 0, filePaths };
  },

  async showSaveDialog(...given: Given<FileOptions>): Promise<{ canceled: boolean; filePath: string }> {
    if (isTest) return { canceled: true, filePath: '', ...answers.shift() };
    const options = optionsOf(given);
    const chosen = await choose([...fileArgs(options), '--save', '--confirm-overwrite']);
    const extensions = options.filters?.[0]?.extensions ?? [];
    const isNamed = extensions.length === 0 || extensions.includes(extname(chosen).slice(1).toLowerCase());
    if (!chosen || isNamed) return { canceled: !chosen, filePath: chosen };
    const filePath = `${chosen}.${extensions[0]}`;
    // The user was asked about another name, so the dialog comes again with this one.
    if (existsSync(filePath)) return dialog.showSaveDialog({ ...options, defaultPath: filePath });
    return { canceled: false, filePath };
  },

  /** Rejects when the question can't be shown, which is no answer to it. */
  async showMessageBox(...given: Given<MessageOptions>): Promise<{ response: number; checkboxChecked: boolean }> {
    const { message, detail, title, buttons = ['OK'], cancelId = 0 } = optionsOf(given);
    if (isTest) return { response: cancelId, checkboxChecked: false, ...answers.shift() };
    const text = detail ? `${message}\n\n${detail}` : message;
    const pressed = await show([
      ...['--question', '--switch', '--no-markup', `--title=${title ?? ''}`, `--text=${text}`],
      ...buttons.map((label) => `--extra-button=${label}`),
    ]);
    const response = buttons.indexOf(pressed);
    return { response: response < 0 ? cancelId : response, checkboxChecked: false };
  },
};

function optionsOf<T>(given: Given<T>): T {
  return given.length === 2 ? given[1] : given[0];
}

function fileArgs({ title, defaultPath, filters = [] }: FileOptions): string[] {
  const args = ['--file-selection'];
  if (title) args.push(`--title=${title}`);
  if (defaultPath) args.push(`--filename=${defaultPath}`);
  for (const { name, extensions } of filters) {
    const patterns = extensions.flatMap((extension) => [`*.${extension}`, `*.${extension.toUpperCase()}`]);
    args.push(`--file-filter=${name} | ${patterns.join(' ')}`);
  }
  return args;
}

/** The chosen files, or nothing when none was chosen or could be. */
function choose(args: string[]): Promise<string> {
  return show(args).catch((error) => {
    console.error(error.message);
    return '';
  });
}

/** What the dialog prints: the choice, or nothing when it was cancelled. */
function show(args: string[]): Promise<string> {
  return new Promise((resolve, reject) => {
    const child = execFile('zenity', args, (error, output, complaint) => {
      process.off('exit', close);
      // 1 means cancelled or a button of our own, but also that there is no display.
      if (error && (error.code !== 1 || /display/i.test(complaint))) {
        reject(new Error(`A dialog can’t be shown, which takes zenity and a display: ${complaint || error.message}`));
      }
      resolve(output.replace(/\n$/, ''));
    });
    const close = () => child.kill();
    process.on('exit', close);
  });
}
