/** A sound of the panel: to listen to, to put on the timeline, or to drag there. */

import { Play, Plus, Square, Star, X } from 'lucide-react';
import { memo, type ReactNode, useState } from 'react';
import { type MySound, SFX_KINDS } from '#shared/sound/sfx.ts';
import { useT } from '#window/i18n/index.ts';
import { addMySound, addSfx, removeMySound, setMySoundKind, toggleSfxFav } from '#window/state/store.ts';
import { IconButton } from '../../parts/controls/Button.tsx';
import { SFX_MIME } from '../../timeline/drops.ts';
import { favKey } from './findSounds.ts';
import { playSound, type SoundSource, useCurrent } from './player.ts';
import css from './SfxPanel.module.css';

type SoundRowProps = {
  source: SoundSource;
  label: string;
  sub?: string;
  isFavourite: boolean;
  /** Controls of its own, before the star. */
  extra?: ReactNode;
};

export const SoundRow = memo(function SoundRow({ source, label, sub, isFavourite, extra }: SoundRowProps) {
  const t = useT();
  const key = favKey(source);
  const isPlaying = useCurrent((current) => current === key);
  const [isAdding, setAdding] = useState(false);
  const add = () => {
    setAdding(true);
    const adding = 'id' in source ? addSfx(source.id) : addMySound(source.path);
    adding.catch(() => {}).finally(() => setAdding(false));
  };
  const Mark = isPlaying ? Square : Play;
  return (
    <li
      className={css.row}
      draggable
      onDragStart={({ dataTransfer }) => {
        dataTransfer.setData(SFX_MIME, JSON.stringify('id' in source ? { id: source.id } : { path: source.path }));
        dataTransfer.effectAllowed = 'copy';
      }}
    >
      <button
        type="button"
        className={css.sound}
        aria-pressed={isPlaying}
        data-repeats
        data-tip={t('sfxRowHint')}
        aria-description={t('sfxRowHint')}
        onClick={() => playSound(key, source)}
        onDoubleClick={add}
      >
        <Mark size={11} />
        <span dir="auto">
          {label}
          {sub && <small> · {sub}</small>}
        </span>
      </button>
      {extra}
      <IconButton small icon={Star} label={t('favourite')} active={isFavourite} onClick={() => toggleSfxFav(key)} />
      <IconButton small icon={Plus} label={t('addToTimeline')} disabled={isAdding} onClick={add} />
    </li>
  );
});

export function MyRow({ sound, isFavourite }: { sound: MySound; isFavourite: boolean }) {
  const t = useT();
  const { path, name, kind } = sound;
  return (
    <SoundRow
      source={sound}
      label={name}
      isFavourite={isFavourite}
      extra={
        <>
          <select
            aria-label={t('sfxKind')}
            value={kind}
            onChange={({ currentTarget }) => {
              const chosen = SFX_KINDS.find((one) => one === currentTarget.value);
              if (chosen) setMySoundKind(path, chosen);
            }}
          >
            {SFX_KINDS.map((one) => (
              <option key={one} value={one}>
                {t(`sfx_${one}`)}
              </option>
            ))}
          </select>
          <IconButton small icon={X} label={t('remove')} onClick={() => removeMySound(path)} />
        </>
      }
    />
  );
}
