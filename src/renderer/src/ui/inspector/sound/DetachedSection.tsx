import { useT } from '#window/i18n/index.ts';
import { toggleDetachAudio } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Note, Section } from '../../parts/panels/Section.tsx';
import css from './Sound.module.css';

/** For a video whose sound lies in a clip of its own. */
export function DetachedSection() {
  const t = useT();
  return (
    <Section>
      <div className={css.last}>
        <Note>{t('detachedNote')}</Note>
        <Button onClick={toggleDetachAudio}>{t('restoreAudio')}</Button>
      </div>
    </Section>
  );
}
