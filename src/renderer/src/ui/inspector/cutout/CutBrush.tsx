/** The brush that corrects a picture's cut-out on the viewer. */

import { Brush } from 'lucide-react';
import { useEffect } from 'react';
import type { Clip } from '#shared/project.ts';
import { fill, useT } from '#window/i18n/index.ts';
import { api, clearCutFix, get, setCutBrush, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Slider } from '../../parts/controls/Scrub.tsx';
import { Note, Row } from '../../parts/panels/Section.tsx';

/**
 * The brush lives in the store under the id of its clip. Turning it on sends the id alone, and the
 * controls below send patches without an id, so they are shown only while this clip has the brush.
 * Size and softness are kept as shares and shown in percent: 0.08 appears as 8 and goes back as
 * 0.08. A clip without `cutFix` counts as having no corrections, which hides the button that
 * clears them.
 */
export function CutBrush({ clip: { id, cutFix = [] } }: { clip: Clip }) {
  const t = useT();
  // A brush that is on for another clip counts as none here. The selector returns the store's own
  // object and not a copy, so unrelated changes in the store cause no render.
  const brush = useStore(({ cutBrush }) => (cutBrush?.clipId === id ? cutBrush : null));
  // The effect does nothing on mounting and exists for its cleanup, which runs when the controls
  // go away or another clip comes in. Without it the brush would stay on with no button to end it.
  useEffect(
    () => () => {
      // `id` is still that of the clip being left, and `get()` gives the brush of this moment. The
      // comparison keeps a brush alive that another clip has taken over meanwhile.
      if (get().cutBrush?.clipId === id) setCutBrush(null);
    },
    [id],
  );
  return (
    <>
      <Button icon={Brush} aria-pressed={!!brush} onClick={() => setCutBrush(brush ? null : { clipId: id })}>
        {t(brush ? 'cutFixDone' : 'cutFix')}
      </Button>
      {brush && (
        <>
          <Chips
            joined
            label={t('cutFix')}
            chips={[
              { value: 'add', label: t('cutFixAdd') },
              { value: 'erase', label: t('cutFixErase') },
            ]}
            value={brush.mode}
            onChange={(mode) => setCutBrush({ mode })}
          />
          <Row>
            <Slider
              label={t('cutFixSize')}
              min={1}
              max={30}
              unit="%"
              value={Math.round(brush.size * 100)}
              onChange={(v) => setCutBrush({ size: v / 100 })}
            />
          </Row>
          <Row>
            <Slider
              label={t('cutFixSoft')}
              min={0}
              max={100}
              unit="%"
              value={Math.round(brush.soft * 100)}
              onChange={(v) => setCutBrush({ soft: v / 100 })}
            />
          </Row>
          <Note>{fill(t('cutFixHint'), api.platform === 'darwin' ? 'Cmd' : 'Ctrl')}</Note>
        </>
      )}
      {cutFix.length > 0 && (
        <Button onClick={() => clearCutFix(id)}>
          {t('cutFixClear')} ({cutFix.length})
        </Button>
      )}
    </>
  );
}
