/** Bringing a subtitle file onto the timeline, and saving the timeline's words as one. */

import { Download, Upload } from 'lucide-react';
import { useMemo, useState } from 'react';
import { listClips } from '#shared/motion/clipTime.ts';
import { idOrName, oneOf, record } from '#shared/shape.ts';
import { CAPTION_TEMPLATES } from '#shared/text/captionTemplates.ts';
import { pickableTemplates } from '#shared/text/templates.ts';
import { fill, useT } from '#window/i18n/index.ts';
import { DEFAULT_SRT_IMPORT, type SrtImportOptions } from '#window/jobs/text/newLines.ts';
import { exportSrt, importSrtWithDialog, spoken, subtitleLines } from '#window/jobs/text/subtitles.ts';
import { storedJson } from '#window/state/storage.ts';
import { api, reasonOf, useStore, useTpl } from '#window/state/store.ts';
import { TEMPLATE_LABEL } from '../../parts/captionLooks.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Note } from '../../parts/panels/Section.tsx';
import { bringIntoView } from '../../parts/panels/StatusNote.tsx';
import css from './SrtPanel.module.css';

/**
 * Describes what the kept options look like: two fields accept one of two words, and the two looks
 * are ids or names. A new import option needs a place here as well as in the defaults.
 */
const keptSrtOptions = storedJson(
  'zaverel.srtImport',
  record<SrtImportOptions>(
    { as: oneOf('text', 'caption'), template: idOrName, captionTemplate: idOrName, from: oneOf('zero', 'playhead') },
    {},
    DEFAULT_SRT_IMPORT,
  ),
);

/**
 * The options are held twice, in the state for drawing and in storage for the next time. Both
 * buttons report through the same note, so a later result replaces an earlier one.
 */
export function SrtPanel() {
  const t = useT();
  // Storage is read once, when the panel appears; if nothing is kept there, the defaults apply.
  const [options, setOptions] = useState(() => keptSrtOptions.read() ?? DEFAULT_SRT_IMPORT);
  const [note, setNote] = useState<string | null>(null);
  const clips = useStore((state) => state.project.clips);
  // Goes through the clips again when they change, and stops at the first one with words. Without
  // any, there is nothing to save and the button is disabled.
  const hasWords = useMemo(() => listClips(clips).some(spoken), [clips]);
  // Takes just the fields that change. After { as: 'caption' }, both looks and the position are as
  // before.
  const change = (patch: Partial<SrtImportOptions>) => {
    const next = { ...options, ...patch };
    setOptions(next);
    keptSrtOptions.write(next);
  };

  const bringIn = async () => {
    const count = await importSrtWithDialog(options);
    // A negative count leaves the note as it is. Zero says that nothing was found, and 3 is filled
    // into the text about added lines.
    if (count >= 0) setNote(count ? fill(t('srtAdded'), count) : t('srtNone'));
  };
  const save = async () => {
    // Counted before the wait, so the number belongs to the timeline at the moment of the press.
    const count = subtitleLines().length;
    const path = await exportSrt();
    // Without a path no file was named, so neither a message nor a folder appears.
    if (!path) return;
    setNote(fill(t('srtSaved'), count));
    // A test run mustn't open windows of the system's file manager.
    if (!api.isTest) api.showInFolder(path);
  };
  // Makes a click handler of an async job. Errors from anywhere in the job, before or after its
  // waits, arrive as a rejection and are shown in the note.
  const run = (work: () => Promise<void>) => () => work().catch((error) => setNote(reasonOf(error)));

  return (
    <div className={css.panel}>
      <Chips
        joined
        label={t('srtTitle')}
        chips={[
          { value: 'text', label: t('srtAsText') },
          { value: 'caption', label: t('srtAsCaption') },
        ]}
        value={options.as}
        onChange={(as) => change({ as })}
      />
      <div className={css.look}>
        <span>{t('srtLook')}</span>
        <LookSelect options={options} onChange={change} />
      </div>
      <Chips
        joined
        label={t('position')}
        chips={[
          { value: 'zero', label: t('srtFromZero') },
          { value: 'playhead', label: t('srtFromPlayhead') },
        ]}
        value={options.from}
        onChange={(from) => change({ from })}
      />
      <div className={css.buttons}>
        <Button icon={Upload} onClick={run(bringIn)}>
          {t('srtImport')}
        </Button>
        <Button icon={Download} disabled={!hasWords} onClick={run(save)}>
          {t('srtExport')}
        </Button>
      </div>
      {note && (
        <div ref={bringIntoView} role="status">
          <Note>{note}</Note>
        </div>
      )}
    </div>
  );
}

type LookSelectProps = { options: SrtImportOptions; onChange: (patch: Partial<SrtImportOptions>) => void };

/**
 * One list for two kinds of looks, depending on what the lines are to become.
 */
function LookSelect({ options, onChange }: LookSelectProps) {
  const t = useT();
  const lang = useStore((state) => state.lang);
  const mine = useTpl((state) => state.mine);
  // Each kind has a field of its own, so a change to captions and back finds the text template
  // that was chosen before.
  const field = options.as === 'text' ? 'template' : 'captionTemplate';
  // Both lists are brought to the same shape of id and name. Text templates carry their names in
  // each language, while caption looks have a key to translate. Since `mine` is subscribed to, the
  // user's own templates are kept up to date here.
  const looks =
    options.as === 'text'
      ? pickableTemplates(mine).map(({ id, name }) => ({ id, name: name[lang] }))
      : CAPTION_TEMPLATES.map(({ id }) => ({ id, name: t(TEMPLATE_LABEL[id]) }));
  return (
    <select
      aria-label={t('srtLook')}
      value={options[field]}
      onChange={({ currentTarget }) => onChange({ [field]: currentTarget.value })}
    >
      {looks.map(({ id, name }) => (
        <option key={id} value={id}>
          {name}
        </option>
      ))}
    </select>
  );
}
