/** Says what the speech model is for, and downloads it. */

import { AudioLines, CircleCheck, Download } from 'lucide-react';
import { sizeText } from '#shared/links.ts';
import type { SpeechModelState } from '#shared/media.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { getModel, modelPercent, stopModel, useSpeechModel } from '#window/state/store.ts';
import { Button } from '../parts/controls/Button.tsx';
import { Alert } from '../parts/panels/Alert.tsx';
import { Dialog } from '../parts/panels/Dialog.tsx';
import { Progress } from '../parts/panels/JobStatus.tsx';
import css from './SpeechModel.module.css';
import { EngineNote } from './SpeechModelNote.tsx';

const USES = ['modelUse1', 'modelUse2', 'modelUse3'] as const;

const ERROR: Record<NonNullable<SpeechModelState['error']>, TextKey> = {
  network: 'modelErrNetwork',
  space: 'modelErrSpace',
  damaged: 'modelErrDamaged',
};

export function SpeechModelDialog({ onClose }: { onClose: () => void }) {
  const t = useT();
  const state = useSpeechModel((fields) => fields.state);
  return (
    <Dialog
      icon={AudioLines}
      tint="#2ec4b6"
      title={t('modelTitle')}
      line={t('modelLine')}
      width={520}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>{t(state?.model ? 'modelClose' : 'modelLater')}</Button>
          {state && !state.model && <DownloadButton state={state} />}
        </>
      }
    >
      <div>
        <p className={css.what}>{t('modelWhat')}</p>
        <ul className={css.uses}>
          {USES.map((use) => (
            <li key={use}>{t(use)}</li>
          ))}
        </ul>
      </div>
      <dl className={css.facts}>
        <dt>{t('modelSize')}</dt>
        <dd>
          <span className="ltr">{state ? sizeText(state.bytes) : '…'}</span> · {t('modelOnce')}
        </dd>
        <dt>{t('modelName')}</dt>
        <dd>
          <span className="ltr">Whisper large-v3-turbo</span> · {t('modelLicence')}
        </dd>
        <dt>{t('modelPrivacy')}</dt>
        <dd>{t('modelPrivacyText')}</dd>
        <dt>{t('modelWithout')}</dt>
        <dd>{t('modelWithoutText')}</dd>
      </dl>
      {state && <Outcome state={state} />}
    </Dialog>
  );
}

function DownloadButton({ state: { busy, received, bytes } }: { state: SpeechModelState }) {
  const t = useT();
  if (busy) return <Button onClick={stopModel}>{t('modelStop')}</Button>;
  return (
    <Button look="primary" icon={Download} onClick={getModel}>
      <span>
        {t(received > 0 ? 'modelResume' : 'modelGet')} <span className="ltr">({sizeText(bytes - received)})</span>
      </span>
    </Button>
  );
}

/** How the download goes, or how it went. */
function Outcome({ state }: { state: SpeechModelState }) {
  const t = useT();
  const { build, model, busy, error, received, bytes } = state;
  if (model && build) return <EngineNote build={build} />;
  if (model)
    return (
      <p className={css.ready} role="status">
        <CircleCheck size={16} strokeWidth={1.75} />
        {t('modelReady')}
      </p>
    );
  if (!busy && error === 'network' && !received) return <Alert>{t('modelErrStart')}</Alert>;
  if (!busy) return error ? <Alert>{t(ERROR[error])}</Alert> : null;
  const percent = modelPercent(state);
  return (
    <div>
      <Progress label={t('modelComing')} progress={percent / 100}>
        <span className="ltr">
          {sizeText(received)} / {sizeText(bytes)} · {percent}%
        </span>
      </Progress>
      <p className={css.more}>{t('modelKeepWorking')}</p>
    </div>
  );
}
