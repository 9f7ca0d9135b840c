/**
 * What has to be set before Electron is ready: its switches, the program's name and folders, its address schemes.
 * It is done when this module loads, so that the modules loaded after it find the folders.
 */

import { chmodSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { app, protocol } from 'electron';
import { setFolders } from './folders.ts';
import { IS_TEST } from './testMode.ts';
import { PAGE_SCHEME } from './window/page.ts';

const DATA_FOLDER = 'Zaverel';

// Without a GPU the page still has WebGL, if slow.
app.commandLine.appendSwitch('enable-unsafe-swiftshader');
if (IS_TEST) {
  app.commandLine.appendSwitch('use-fake-device-for-media-stream');
  app.commandLine.appendSwitch('use-fake-ui-for-media-stream');
}

app.setName('Qirvane');
const { ZAVEREL_APPDATA, ZAVEREL_USER_DATA } = IS_TEST ? process.env : {};
if (ZAVEREL_APPDATA) setFolder('appData', ZAVEREL_APPDATA);
const data = ZAVEREL_USER_DATA || join(app.getPath('appData'), DATA_FOLDER);
setFolder('userData', data);
makePrivate(data);
setFolders({ data, resources: join(app.isPackaged ? process.resourcesPath : app.getAppPath(), 'resources') });

protocol.registerSchemesAsPrivileged([
  {
    scheme: 'media',
    privileges: {
      standard: true,
      secure: true,
      supportFetchAPI: true,
      stream: true,
      corsEnabled: true,
    },
  },
  { scheme: PAGE_SCHEME, privileges: { standard: true, secure: true, supportFetchAPI: true, codeCache: true } },
]);

/** Electron only takes folders that exist. */
function setFolder(name: 'appData' | 'userData', path: string): void {
  mkdirSync(path, { recursive: true });
  app.setPath(name, path);
}

/** Only the user may read projects, recordings and keys, even if others may read the home folder. */
function makePrivate(folder: string): void {
  try {
    chmodSync(folder, 0o700);
  } catch (error) {
    console.error(`Others may be able to read the data folder. ${error}`);
  }
}
