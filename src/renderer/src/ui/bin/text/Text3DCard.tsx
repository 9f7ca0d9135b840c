/** The materials of 3D titles, each one a button that adds a title. */

import { MATERIAL_COLORS, MATERIALS_3D } from '#shared/layers/text3d.ts';
import { useT } from '#window/i18n/index.ts';
import { addText3DClip } from '#window/state/store.ts';
import { typeInto } from '../../viewer/typeInto.ts';
import css from './Text3DCard.module.css';

/**
 * The name of a material leads to its colour, its label and its new title, so each material needs
 * an entry in the colours and a `mat_` text. React writes `data-glows` as "true" or "false", so a
 * style has to ask for the value and not for the attribute's presence.
 */
export function Text3DCard() {
  const t = useT();
  return (
    <div className={css.grid}>
      {MATERIALS_3D.map((material) => (
        <button
          key={material}
          type="button"
          data-tip={t('text3dAddHint')}
          onClick={() => typeInto(addText3DClip(material))}
        >
          <b style={{ '--material': MATERIAL_COLORS[material] }} data-glows={material === 'neon'}>
            3D
          </b>
          {t(`mat_${material}`)}
        </button>
      ))}
    </div>
  );
}
