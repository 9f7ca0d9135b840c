/**
 * The "door" lets other AI applications control the editor. This dialog opens and shuts it, links applications, and
 * lists what they did.
 */

import { Bot, Check, Link, X } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import type { LinkResult } from '#shared/ai.ts';
import { commandLine, type DoorEntry, setDoor, useDoor } from '#window/assistant/door.ts';
import { useT } from '#window/i18n/index.ts';
import { api, reasonOf } from '#window/state/store.ts';
import { Button } from '../parts/controls/Button.tsx';
import { CopyLine } from '../parts/controls/CopyLine.tsx';
import { Alert } from '../parts/panels/Alert.tsx';
import { Dialog } from '../parts/panels/Dialog.tsx';
import css from './Door.module.css';
import { FilmNote } from './FilmNote.tsx';
import { StepWords } from './StepWords.tsx';

export function DoorDialog({ onClose }: { onClose: () => void }) {
  const t = useT();
  return (
    <Dialog
      icon={Bot}
      tint="#2ec4b6"
      title={t('doorTitle')}
      line={t('doorLine')}
      width={600}
      onClose={onClose}
      footer={<Button onClick={onClose}>{t('close')}</Button>}
    >
      <p className={css.note}>{t('doorHint')}</p>
      <Switch />
      <Group title={t('doorAppTitle')}>
        <p className={css.note}>{t('doorAppHint')}</p>
        <LinkApp />
      </Group>
      <Group title={t('doorCodeTitle')}>
        <CommandLine />
      </Group>
      <Group title={t('doorLog')}>
        <Log />
      </Group>
    </Dialog>
  );
}

function Group({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className={css.group}>
      <h3>{title}</h3>
      {children}
    </section>
  );
}

function Switch() {
  const t = useT();
  const open = useDoor((door) => door.open);
  const [error, setError] = useState('');
  const toggle = () =>
    setDoor(!open).then(
      () => setError(''),
      (reason) => setError(reasonOf(reason)),
    );
  return (
    <>
      <div className={css.row}>
        <Button look={open ? 'primary' : 'plain'} onClick={toggle}>
          {t(open ? 'doorIsOpen' : 'doorIsShut')}
        </Button>
        <span className={css.note}>{t(open ? 'doorOpenNote' : 'doorShutNote')}</span>
      </div>
      {error && <Alert hint={error}>{t('doorStuck')}</Alert>}
    </>
  );
}

function LinkApp() {
  const t = useT();
  const [result, setResult] = useState<LinkResult | null>(null);
  return (
    <div className={css.row}>
      <Button icon={Link} onClick={() => api.doorLink().then(setResult)}>
        {t('doorLink')}
      </Button>
      {result?.ok && (
        <span className={css.done} role="status">
          <Check size={15} strokeWidth={1.75} />
          {t('doorLinked')}
        </span>
      )}
      {result && !result.ok && (
        <Alert>
          {t('doorLinkFailed')} <bdi>{result.error}</bdi>
        </Alert>
      )}
    </div>
  );
}

function CommandLine() {
  const [line, setLine] = useState('');
  useEffect(() => {
    api.doorEntry().then((entry) => setLine(commandLine(entry)));
  }, []);
  return <CopyLine line={line} />;
}

function Log() {
  const t = useT();
  const busy = useDoor((door) => door.busy);
  const log = useDoor((door) => door.log);
  return (
    <>
      {busy !== null && (
        <p className={css.busy} role="status">
          {t('doorBusy')} <span className="ltr">{busy}</span>
        </p>
      )}
      <FilmNote />
      {log.length === 0 ? (
        <p className={css.note}>{t('doorNothing')}</p>
      ) : (
        <ol className={css.log}>
          {log.map((entry) => (
            <LogRow key={entry.id} entry={entry} />
          ))}
        </ol>
      )}
    </>
  );
}

function LogRow({ entry: { at, tool, ok, line, images } }: { entry: DoorEntry }) {
  return (
    <li data-failed={!ok}>
      <time className="ltr">{new Date(at).toLocaleTimeString('en-GB')}</time>
      <StepWords tool={tool} ok={ok} line={line} />
      {!ok && <X size={14} strokeWidth={1.75} />}
      {images.map(({ type, data }) => (
        <img key={data} src={`data:${type};base64,${data}`} alt="" />
      ))}
    </li>
  );
}
