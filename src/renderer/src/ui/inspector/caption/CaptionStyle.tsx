/** The ready looks of a caption, and those that the user saved. */

import { Save } from 'lucide-react';
import { useState } from 'react';
import type { Clip } from '#shared/project.ts';
import { useT } from '#window/i18n/index.ts';
import { setCaptionTemplate } from '#window/jobs/text/captions.ts';
import { applyCaptionPreset, saveCaptionPreset, useStore } from '#window/state/store.ts';
import { CAPTION_SHELVES, TEMPLATE_LABEL } from '../../parts/captionLooks.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Naming } from '../../parts/controls/Naming.tsx';
import { Section } from '../../parts/panels/Section.tsx';
import css from './Caption.module.css';

export function CaptionStyle({ clip, template }: { clip: Clip; template: string }) {
  const t = useT();
  const presets = useStore((state) => state.captionPresets);
  return (
    <Section title={t('captionStyle')}>
      {CAPTION_SHELVES.map(({ title, looks }) => (
        <Chips
          key={title}
          label={t(title)}
          chips={looks.map(({ id }) => ({ value: id as string, label: t(TEMPLATE_LABEL[id]) }))}
          value={template}
          onChange={(id) => setCaptionTemplate(clip.id, id)}
        />
      ))}
      {presets.length > 0 && (
        <div className={css.presets}>
          <span>{t('myPresets')}</span>
          {presets.map(({ id, name }) => (
            <button key={id} type="button" dir="auto" onClick={() => applyCaptionPreset(clip.id, id)}>
              {name}
            </button>
          ))}
        </div>
      )}
      <SaveLook key={clip.id} clipId={clip.id} />
    </Section>
  );
}

function SaveLook({ clipId }: { clipId: string }) {
  const t = useT();
  const [isNaming, setNaming] = useState(false);
  if (isNaming) {
    const save = (name: string) => saveCaptionPreset(clipId, name);
    return <Naming label={t('presetName')} save={t('presetSave')} onSave={save} onLeave={() => setNaming(false)} />;
  }
  return (
    <Button look="quiet" icon={Save} onClick={() => setNaming(true)}>
      {t('savePreset')}
    </Button>
  );
}
