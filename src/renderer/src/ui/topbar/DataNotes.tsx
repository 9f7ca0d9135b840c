/** What is wrong with the files of what the user keeps across projects. */

import { X } from 'lucide-react';
import { useT } from '#window/i18n/index.ts';
import { settleTrouble, useDataTrouble } from '#window/state/dataFile.ts';
import { Alert } from '../parts/Alert.tsx';
import { IconButton } from '../parts/Button.tsx';

export function DataNotes() {
  const t = useT();
  const troubles = useDataTrouble();
  return Object.entries(troubles).map(([name, { what, detail }]) => (
    <Alert
      key={name}
      hint={`${name}.json: ${detail}`}
      action={what === 'damaged' && <IconButton icon={X} label={t('close')} onClick={() => settleTrouble(name)} />}
    >
      {t(`data_${what}`)}
    </Alert>
  ));
}
