/** Lists the files behind a shared link, and adds the chosen ones to the media. */

import { Cloud } from 'lucide-react';
import { type KeyboardEvent, useState } from 'react';
import { sizeText } from '#shared/links.ts';
import type { CloudFile, CloudProvider, LinkListing, LinkProblem } from '#shared/media.ts';
import { counted, fill, type TextKey, useT } from '#window/i18n/index.ts';
import { addPicked, mediaUrl, type NoneAdded, readLink, useCloud } from '#window/state/store.ts';
import { KIND_ICONS } from '../bin/media/AssetGrid.tsx';
import { Button } from '../parts/controls/Button.tsx';
import { Alert } from '../parts/panels/Alert.tsx';
import { Dialog } from '../parts/panels/Dialog.tsx';
import css from './LinkDialog.module.css';

const PROBLEMS: Record<LinkProblem, TextKey> = {
  'not-a-link': 'linkNotLink',
  unsupported: 'linkUnsupported',
  'dropbox-folder': 'linkDropboxFolder',
  private: 'linkPrivate',
  empty: 'linkEmpty',
  failed: 'linkFailed',
};

const NONE_ADDED: Record<NoneAdded, TextKey> = {
  unread: 'linkUnread',
  'no-size': 'linkNoSize',
  'no-room': 'noRoomForCopies',
};

const PROVIDERS: Record<CloudProvider, string> = { drive: 'Google Drive', dropbox: 'Dropbox', direct: '' };

function sizeOf(files: CloudFile[]): number {
  return files.reduce((sum, file) => sum + file.size, 0);
}

export function LinkDialog({ onClose }: { onClose: () => void }) {
  const t = useT();
  const { busy, listing, picked, looked, noneAdded } = useCloud();
  const chosen = listing?.ok ? listing.files.filter(({ id }) => picked.includes(id)) : [];
  const size = sizeOf(chosen);
  return (
    <Dialog
      icon={Cloud}
      tint="#3f8cff"
      title={t('linkTitle')}
      line={t('linkLine')}
      width={560}
      onClose={onClose}
      footer={
        <>
          <Button onClick={onClose}>{t('cancel')}</Button>
          <Button
            look="primary"
            disabled={busy || chosen.length === 0}
            aria-busy={busy && chosen.length > 0}
            onClick={addPicked}
          >
            {looked === null ? (
              <span>
                {t('linkAdd')} <span className="ltr">({chosen.length})</span>
                {size > 0 && (
                  <>
                    {' · '}
                    <span className="ltr">{sizeText(size)}</span>
                  </>
                )}
              </span>
            ) : (
              <span>
                {t('linkAdding')}{' '}
                <span className="ltr">
                  {looked} / {chosen.length}
                </span>
              </span>
            )}
          </Button>
        </>
      }
    >
      <Address />
      {busy && !listing && <p className={css.note}>{t('linkReading')}</p>}
      {noneAdded && <Alert>{t(NONE_ADDED[noneAdded])}</Alert>}
      {listing && !listing.ok && <Alert hint={listing.detail}>{t(PROBLEMS[listing.problem])}</Alert>}
      {listing?.ok && <Listing listing={listing} picked={picked} fixed={looked !== null} />}
    </Dialog>
  );
}

function Address() {
  const t = useT();
  const [url, setUrl] = useState(() => useCloud.getState().url);
  const busy = useCloud((state) => state.busy);
  const isAdding = useCloud((state) => state.looked !== null);
  const isBlank = !url.trim();
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== 'Enter' || event.nativeEvent.isComposing) return;
    // Enter would also press the dialog's own button.
    event.stopPropagation();
    if (!isBlank && !isAdding) readLink(url);
  };
  return (
    <div className={css.address}>
      <input
        type="text"
        dir="ltr"
        data-autofocus
        spellCheck={false}
        aria-label={t('linkTitle')}
        placeholder="https://drive.google.com/drive/folders/…"
        value={url}
        onChange={(event) => setUrl(event.currentTarget.value)}
        onKeyDown={onKeyDown}
      />
      <Button disabled={busy || isBlank} onClick={() => readLink(url)}>
        {t('linkOpen')}
      </Button>
    </div>
  );
}

type ListingProps = {
  listing: Extract<LinkListing, { ok: true }>;
  picked: string[];
  /** The chosen files are being added. */
  fixed: boolean;
};

function Listing({ listing, picked, fixed }: ListingProps) {
  const t = useT();
  const { provider, title, files, skipped } = listing;
  const size = sizeOf(files);
  const toggle = (id: string) =>
    useCloud.setState({ picked: picked.includes(id) ? picked.filter((other) => other !== id) : [...picked, id] });
  return (
    <>
      <p className={css.summary}>
        <b className="ltr">{PROVIDERS[provider]}</b> «<b dir="auto">{title}</b>» ·{' '}
        {counted(files.length, t('linkFiles'))} · <span className="ltr">{sizeText(size)}</span> ·{' '}
        <em>{t('linkNothingYet')}</em>
      </p>
      <div className={css.files}>
        {files.map((file) => {
          const Icon = KIND_ICONS[file.kind];
          return (
            <label key={file.id} className={css.file} data-picked={picked.includes(file.id)}>
              <input
                type="checkbox"
                disabled={fixed}
                checked={picked.includes(file.id)}
                onChange={() => toggle(file.id)}
              />
              <span className={css.picture}>
                {file.thumb ? <img src={mediaUrl(file.thumb)} alt="" /> : <Icon size={16} strokeWidth={1.75} />}
              </span>
              <b dir="ltr">{file.name}</b>
              <span className="ltr">{file.size > 0 && sizeText(file.size)}</span>
            </label>
          );
        })}
      </div>
      {skipped > 0 && <p className={css.note}>{fill(t('linkSkipped'), skipped)}</p>}
      <p className={css.note}>{t('linkHint')}</p>
    </>
  );
}
