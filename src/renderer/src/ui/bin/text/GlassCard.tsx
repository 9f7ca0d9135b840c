/** Ready glass panels, each one a button that adds it. */

import { DEFAULT_GLASS } from '#shared/layers/glass.ts';
import { GLASS_PRESETS, type GlassPreset } from '#shared/layers/glassPresets.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { addGlassClip } from '#window/state/store.ts';
import { IconThumb } from '../../parts/pictures/IconThumb.tsx';
import { typeInto } from '../../viewer/typeInto.ts';
import css from './GlassCard.module.css';
import { glassLook } from './glassLook.ts';

export function GlassCard() {
  const t = useT();
  return (
    <div className={css.grid}>
      {GLASS_PRESETS.map((preset) => (
        <button
          key={preset.id}
          type="button"
          data-tip={t('glassAddHint')}
          onClick={() => typeInto(addGlassClip(preset.id))}
        >
          <GlassPreview preset={preset} />
          {t(`glass_${preset.id}` as TextKey)}
        </button>
      ))}
    </div>
  );
}

/**
 * For shapes that are cut out of their box: they are as wide as high, and have no blur, since the browser would blur
 * the whole box.
 */
const CUT_OUT = {
  width: undefined,
  height: '84%',
  aspectRatio: 1,
  backdropFilter: undefined,
  backgroundImage: 'linear-gradient(150deg, rgb(255 255 255 / 65%), transparent 60%)',
};

function GlassPreview({ preset }: { preset: GlassPreset }) {
  const glass = { ...DEFAULT_GLASS, ...preset.glass };
  const look = glassLook(glass);
  return (
    <span className={css.stage} aria-hidden>
      <span className={css.panel} style={look.clipPath ? { ...look, ...CUT_OUT } : look}>
        {glass.logo && <IconThumb name={glass.logo.icon ?? ''} size={14} />}
        {glass.showText && <b>Aa</b>}
      </span>
    </span>
  );
}
