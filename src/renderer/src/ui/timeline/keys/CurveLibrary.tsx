/**
 * The library of ready curves and the user's own. Each shows how it moves; a press gives it to the picked keyframes.
 */

import { Trash2, X } from 'lucide-react';
import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react';
import { CURVE_FEELS, CURVE_GROUPS, CURVES, curveFeel, type ReadyCurve } from '#shared/motion/curves.ts';
import { type Lookup, useDir, useT } from '#window/i18n/index.ts';
import type { UserCurve } from '#window/state/fields/keys.ts';
import { applyCurve, removeMyCurve, saveMyCurve, useStore } from '#window/state/store.ts';
import { Button, IconButton } from '../../parts/controls/Button.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { useFocusReturn } from '../../parts/input/focusReturn.ts';
import { tip } from '../../parts/panels/Tooltip.tsx';
import css from './CurveLibrary.module.css';
import { Thumb, TryStrip } from './CurvePictures.tsx';

const FILTERS = ['all', ...CURVE_FEELS, 'mine'] as const;
type Filter = (typeof FILTERS)[number];

type Curve = ReadyCurve | UserCurve;

/** What a curve is called, and how it moves. */
function wordsOf(curve: Curve, t: Lookup): { name: string; line: string } {
  if ('name' in curve) return { name: curve.name, line: t('cvMine') };
  const { id, family, label, line, strength } = curve;
  return { name: family ?? (label ? t(label) : id), line: strength ? `${t(line)} · ${t(strength)}` : t(line) };
}

type CurveLibraryProps = {
  onClose: () => void;
  /** Its place in the window. */
  style: CSSProperties;
};

export function CurveLibrary({ onClose, style }: CurveLibraryProps) {
  const t = useT();
  const dir = useDir();
  const box = useRef<HTMLElement>(null);
  const picked = useStore((state) => !!state.keySel?.keys.length);
  const ownCurves = useStore((state) => state.myCurves);
  const [feels] = useState(() => CURVES.map(curveFeel));
  const [filter, setFilter] = useState<Filter>('all');
  const [over, setOver] = useState<string | null>(null);
  const [applied, setApplied] = useState('easy33');

  useFocusReturn();
  useEffect(() => {
    // Opened by keyboard, it takes the focus.
    if (document.activeElement !== document.body) box.current?.focus();
  }, []);

  const count = (of: Filter) => {
    if (of === 'mine') return ownCurves.length;
    return of === 'all' ? CURVES.length : feels.filter((feel) => feel === of).length;
  };
  const cardOf = (curve: Curve) => ({
    curve,
    live: over === curve.id,
    disabled: !picked,
    onPoint: (on: boolean) => setOver(on ? curve.id : null),
  });
  const ready = (belongs: (curve: ReadyCurve, index: number) => boolean) =>
    CURVES.filter(belongs).map((curve) => (
      <Card key={curve.id} {...cardOf(curve)} marked={curve.id === applied} onApplied={() => setApplied(curve.id)} />
    ));
  const own = (
    <Mine picked={picked}>
      {ownCurves.map((curve) => (
        <Card key={curve.id} {...cardOf(curve)} onRemove={() => removeMyCurve(curve.id)} />
      ))}
    </Mine>
  );

  const shownCurve =
    [...CURVES, ...ownCurves].find(({ id }) => id === over) ?? CURVES.find(({ id }) => id === applied)!;
  const { name, line } = wordsOf(shownCurve, t);
  return (
    <section
      ref={box}
      className={css.library}
      style={style}
      dir={dir}
      aria-label={t('cvLibrary')}
      tabIndex={-1}
      data-still
      onKeyDown={(event) => {
        if (event.key !== 'Escape') return;
        event.stopPropagation();
        onClose();
      }}
    >
      <header>
        <b>{t('cvLibrary')}</b>
        <span>{t(picked ? 'cvApplyHint' : 'cvPickFirst')}</span>
        <IconButton small icon={X} label={t('close')} onClick={onClose} />
      </header>
      <Chips
        label={t('cvLibrary')}
        chips={FILTERS.map((value) => ({ value, label: `${t(`cvFeel_${value}`)} ${count(value)}` }))}
        value={filter}
        onChange={setFilter}
      />
      <div className={css.body}>
        {filter === 'all' &&
          CURVE_GROUPS.map((group) => (
            <Group key={group} title={t(`cvg_${group}`)}>
              {ready((curve) => curve.group === group)}
            </Group>
          ))}
        {filter === 'all' || filter === 'mine' ? own : <Group>{ready((_, i) => feels[i] === filter)}</Group>}
      </div>
      <footer>
        <p>
          {t('cvTry')}
          <b>{name}</b> · {line}
        </p>
        <TryStrip curve={shownCurve} />
      </footer>
    </section>
  );
}

type GroupProps = { title?: string; action?: ReactNode; children: ReactNode };

function Group({ title, action, children }: GroupProps) {
  return (
    <section className={css.group}>
      {title && (
        <h3>
          {title}
          {action}
        </h3>
      )}
      <div className={css.cards}>{children}</div>
    </section>
  );
}

/** The user's own curves, and the button that saves another one. */
function Mine({ picked, children }: { picked: boolean; children: ReactNode[] }) {
  const t = useT();
  const [refused, setRefused] = useState(false);
  const save = (
    <Button disabled={!picked} onClick={() => setRefused(!saveMyCurve(''))}>
      {t('cvSave')}
    </Button>
  );
  return (
    <Group title={t('cvMine')} action={save}>
      {refused && <p role="status">{t('cvCantSave')}</p>}
      {children.length ? children : <p>{t('cvMineEmpty')}</p>}
    </Group>
  );
}

type CardProps = {
  curve: Curve;
  live: boolean;
  disabled: boolean;
  onPoint: (on: boolean) => void;
  marked?: boolean;
  onApplied?: () => void;
  onRemove?: () => void;
};

function Card({ curve, live, disabled, onPoint, marked, onApplied, onRemove }: CardProps) {
  const t = useT();
  const { name, line } = wordsOf(curve, t);
  return (
    <div
      className={css.card}
      onPointerEnter={() => onPoint(true)}
      onPointerLeave={() => onPoint(false)}
      onFocus={() => onPoint(true)}
      onBlur={(event) => onPoint(event.currentTarget.matches(':hover'))}
    >
      <button
        type="button"
        className={css.pick}
        aria-pressed={marked}
        disabled={disabled}
        {...(onRemove && tip(name))}
        onClick={() => {
          applyCurve(curve);
          onApplied?.();
        }}
      >
        <Thumb curve={curve} live={live} />
        <b>{name}</b>
        {!onRemove && <small>{line}</small>}
      </button>
      {onRemove && <IconButton small icon={Trash2} label={t('remove')} onClick={onRemove} />}
    </div>
  );
}
