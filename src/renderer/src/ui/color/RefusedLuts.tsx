/** Lists the chosen files that can't be used as LUTs. */

import { useT } from '#window/i18n/index.ts';
import { Alert } from '../parts/panels/Alert.tsx';

export function RefusedLuts({ names }: { names: readonly string[] }) {
  const t = useT();
  return (
    <Alert>
      {t('lutsRefused')}{' '}
      {names.map((name) => (
        <div key={name} dir="auto">
          {name}
        </div>
      ))}
    </Alert>
  );
}
