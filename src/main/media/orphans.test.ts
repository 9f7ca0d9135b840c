import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { build } from 'vite';
import { expect, test, vi } from 'vitest';
import { mediaFolder } from './testMedia.ts';

test('a program ends soon after its host was killed', async () => {
  const code = join(mediaFolder, 'code');
  const input = { programs: 'src/main/media/programs.ts', folders: 'src/main/folders.ts' };
  await build({
    configFile: false,
    logLevel: 'silent',
    publicDir: false,
    ssr: { noExternal: true },
    build: { ssr: true, outDir: code, rollupOptions: { input } },
  });
  const host = spawn(process.execPath, [
    '--input-type=module',
    '-e',
    `import { setFolders } from ${JSON.stringify(join(code, 'folders.js'))};
    setFolders({ data: '', resources: '' });
    const { run } = await import(${JSON.stringify(join(code, 'programs.js'))});
    run('/bin/sh', ['-c', 'echo $$; exec sleep 60'], { onStdout: (id) => process.stdout.write(id) });`,
  ]);
  const [id] = await once(host.stdout, 'data');
  host.kill('SIGKILL');
  await vi.waitFor(() => expect(() => process.kill(Number(id), 0)).toThrow('ESRCH'), 20_000);
});
