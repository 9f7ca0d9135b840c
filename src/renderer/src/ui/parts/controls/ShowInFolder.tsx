/** The button that shows a file in the system's own window for files. */

import { FolderOpen } from 'lucide-react';
import { useT } from '#window/i18n/index.ts';
import { api } from '#window/state/store.ts';
import { Button } from './Button.tsx';

export function ShowInFolder({ path }: { path: string }) {
  const t = useT();
  return (
    <Button icon={FolderOpen} onClick={() => api.showInFolder(path)}>
      {t(api.platform === 'darwin' ? 'showInFinder' : 'openLocation')}
    </Button>
  );
}
