/** Notes on files that can't be read or written: those of what the user keeps across projects. */

import { X } from 'lucide-react';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { clearDataTrouble, TROUBLES, useDataTrouble } from '#window/state/dataFile.ts';
import { IconButton } from '../parts/controls/Button.tsx';
import { Alert } from '../parts/panels/Alert.tsx';

/** The names by which the user knows them. */
const NAMES: Readonly<Record<string, TextKey>> = {
  library: 'libItems',
  brands: 'libBrand',
  chains: 'chainsMine',
  work: 'data_work',
};

export function DataNotes() {
  const t = useT();
  const troubles = Object.entries(useDataTrouble());
  return TROUBLES.map((what) => {
    const files = troubles.filter(([, trouble]) => trouble.what === what);
    if (files.length === 0) return null;
    const dismiss = () => {
      for (const [name] of files) clearDataTrouble(name);
    };
    return (
      <Alert
        key={what}
        hint={files.map(([name, { detail }]) => `${name}.json: ${detail}`).join(' · ')}
        action={what === 'damaged' && <IconButton icon={X} label={t('close')} onClick={dismiss} />}
      >
        {t(`data_${what}`)} {files.map(([name]) => (NAMES[name] ? t(NAMES[name]) : name)).join(' · ')}
      </Alert>
    );
  });
}
