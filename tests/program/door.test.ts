/** Another AI application edits the open project, from the press that links it to the program's end. */

import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { expect, it } from 'vitest';
import { folder } from '#main/media/testMedia.ts';
import { startProgram } from './program.ts';

const SETTINGS = join(folder, 'claude.json');

it('an application that is linked and let in works in the project, until the program ends', async () => {
  const { page, data, host, end } = await startProgram(undefined, `process.env.ZAVEREL_CLAUDE_CONFIG = '${SETTINGS}'`);
  await page.evaluate(() => __zaverel.setLang('en'));
  await page.getByRole('button', { name: 'Claude' }).click();
  await page.getByRole('button', { name: 'Open the door' }).click();
  await page.getByRole('button', { name: "Link Claude's app" }).click();
  await page.getByText('Added.').waitFor();

  const client = new Client({ name: 'test', version: '1' });
  await client.connect(new StdioClientTransport(JSON.parse(readFileSync(SETTINGS, 'utf8')).mcpServers.qirvane));
  const call = async (name: string, args = {}) => JSON.stringify(await client.callTool({ name, arguments: args }));

  const texts = () =>
    page.evaluate(() => Object.values(__zaverel.get().project.clips).map(({ text }) => text?.content));
  await call('add_text', { text: 'مرحبا' });
  expect(await texts()).toEqual(['مرحبا']);
  await page.getByRole('listitem').getByText('add_text').waitFor();
  await call('undo');
  expect(await texts()).toEqual([]);
  const { tools } = await client.listTools();
  for (const { name } of tools) expect(await call(name)).not.toContain('unknown tool');

  // The call waits until the person lets go, and the page ends before that.
  await page.evaluate(() => __zaverel.beginGesture());
  const lost = call('get_project');
  await page.getByText('Claude is working:').waitFor();
  await page.reload();
  expect(await lost).toContain('loaded anew');
  await expect.poll(() => call('get_project')).toContain('clips');

  host.kill('SIGTERM');
  await expect.poll(() => call('get_project')).toContain('door is shut');
  expect(existsSync(join(data, 'ai-door.json'))).toBe(false);
  await client.close();
  await end(() => {});
});
