import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { ToolListChangedNotificationSchema } from '@modelcontextprotocol/sdk/types.js';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { DoorCall, DoorReply } from '#shared/ai.ts';
import { AI_TOOLS } from '#shared/assistant/tools.ts';
import { setFolders } from '../folders.ts';
import { connectorEntry } from './claudeApp.ts';
import { closeDoor, doorReply, doorState, openDoor } from './door.ts';

vi.mock('electron', () => ({ app: {} }));

const data = mkdtempSync(join(tmpdir(), 'qirvane-'));
/** A client like the applications that start the connector. */
const client = new Client({ name: 'test', version: '1' });

beforeAll(async () => {
  setFolders({ data, resources: resolve('resources') });
  await client.connect(new StdioClientTransport(connectorEntry()));
});
afterAll(async () => {
  await client.close();
  await closeDoor();
  rmSync(data, { recursive: true, force: true });
});

/** What the editor's page answers to the next calls. */
function answerWith(reply: Omit<DoorReply, 'id'>): void {
  doorState((_, payload) => doorReply({ id: (payload as DoorCall).id, ...reply }));
}

test('an application that started first gets the tools when the door opens, and every one reaches the editor', async () => {
  expect(client.getServerVersion()?.name).toBe('qirvane');
  expect(await client.listTools()).toEqual({ tools: [] });
  const changed = new Promise((heard) => client.setNotificationHandler(ToolListChangedNotificationSchema, heard));
  await openDoor();
  await changed;
  const { tools } = await client.listTools();
  expect(tools).toEqual(AI_TOOLS);

  answerWith({ ok: true, result: { clips: [] }, images: [{ type: 'image/jpeg', data: '/9g=' }] });
  for (const { name } of tools)
    expect(await client.callTool({ name, arguments: {} })).toEqual({
      content: [
        { type: 'text', text: '{"clips":[]}' },
        { type: 'image', mimeType: 'image/jpeg', data: '/9g=' },
      ],
    });
});

test('what fails is told in words that a model can pass on', async () => {
  const told = async (name: string) => {
    const { isError, content } = await client.callTool({ name });
    expect(isError).toBe(true);
    return JSON.stringify(content);
  };
  await openDoor();
  answerWith({ ok: false, error: 'no clip with id 7' });
  expect(await told('get_project')).toContain('no clip with id 7');
  expect(await told('fly')).toContain('unknown tool fly');
  await closeDoor();
  expect(await told('get_project')).toContain('door is shut');
  // The file that a killed editor leaves behind.
  writeFileSync(join(data, 'ai-door.json'), JSON.stringify({ port: 1, key: 'k', pid: 2 ** 22 + 1 }));
  expect(await told('get_project')).toContain('door is shut');
});
