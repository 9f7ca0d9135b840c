/** Selecting a person, what is behind them, their skin, or a thing that is pointed at. */

import { useState } from 'react';
import type { ColorMask } from '#shared/color/grade.ts';
import { isFootage } from '#shared/layers/kind.ts';
import type { MatteUse } from '#shared/tracking/mattes.ts';
import { type TextKey, useT } from '#window/i18n/index.ts';
import { get, inOneStep, selectSkin, set, setLayerMatte, useStore } from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Chips } from '../../parts/controls/Chips.tsx';
import { Alert } from '../../parts/panels/Alert.tsx';
import { MatteStatus, matteProblem } from '../../parts/panels/JobStatus.tsx';
import { Note, Section } from '../../parts/panels/Section.tsx';
import { GradeSlider } from '../GradeSlider.tsx';
import type { SelectProps } from './SelectTab.tsx';

/**
 * `satisfies` checks that each value is a text key without widening the object, so `Subject` below
 * is exactly these four names.
 */
const LABELS = {
  person: 'smartPerson',
  background: 'smartBackground',
  skin: 'smartSkin',
  object: 'smartObject',
} as const satisfies Record<string, TextKey>;
type Subject = keyof typeof LABELS;

/**
 * 'object' is left out because it is offered only when the store's `clickObject` is set;
 * `Subjects` appends it then.
 */
const SUBJECTS: readonly Subject[] = ['person', 'background', 'skin'];

export function BySubject(props: SelectProps) {
  const t = useT();
  const { clip, layer } = props;
  // Resets `invert` along with the matte, because choosing the background had set it. Left on, it
  // would turn round whatever is selected next.
  const clear = () => setLayerMatte(clip.id, layer.id, null, { invert: false });
  return (
    <Section
      title={t('smartSelect')}
      tools={
        layer.mask.matte && (
          <Button look="quiet" onClick={clear}>
            {t('remove')}
          </Button>
        )
      }
    >
      {isFootage(clip) && !clip.nest ? (
        <Subjects {...props} />
      ) : (
        <Note>{t(clip.nest ? 'smartNotOnNest' : 'smartNotOnAdjust')}</Note>
      )}
    </Section>
  );
}

/**
 * The chosen subject isn't stored but read back from the mask. The order counts: `invert` is asked
 * before the key, so an inverted person's matte is 'background' even if a colour key is on. A
 * person's matte with `invert` off and the key on reads as 'skin', with the key off as 'person'.
 * Without a matte the answer is null and no chip is chosen.
 */
function subjectOf({ matte, invert, key }: ColorMask): Subject | null {
  if (matte?.kind === 'object') return 'object';
  if (matte?.kind !== 'person') return null;
  if (invert) return 'background';
  return key.on ? 'skin' : 'person';
}

function Subjects({ clip, layer, change }: SelectProps) {
  const t = useT();
  const isPointing = useStore((state) => state.pickingObject === 'layer');
  const canPoint = useStore((state) => state.clickObject);
  const [isFinding, setIsFinding] = useState(false);
  const [problem, setProblem] = useState<string | null>(null);
  const { matte } = layer.mask;
  const chosen = subjectOf(layer.mask);

  // The old problem is cleared first, so its alert doesn't stand beside the note about the search.
  // `selectSkin` answers with a problem or null, which goes straight into the state.
  const findSkin = async () => {
    setProblem(null);
    setIsFinding(true);
    setProblem(await selectSkin(clip.id, layer.id));
    setIsFinding(false);
  };
  // The person and the background change the mask at once. Skin starts a search, and an object
  // only switches the pointing mode on or off: the matte isn't touched here.
  const choose = (subject: Subject) => {
    // A search for skin that still runs isn't shown any more.
    setIsFinding(false);
    // Not awaited. `findSkin` sets `isFinding` again, which is why the reset above has to come
    // before this call.
    if (subject === 'skin') findSkin();
    else if (subject === 'object')
      set({ pickingObject: get().pickingObject ? null : 'layer', pickingKey: false, maskView: false, playing: false });
    else
      inOneStep(() => {
        // "Skin" is a person's matte and a colour. Choosing the person afterwards means all of them, so the colour
        // goes.
        if (chosen === 'skin') change(({ key }) => Object.assign(key, { on: false }));
        // Person and background are the same matte and differ only in `invert`. This and the
        // change of the key are two updates of the store, joined by `inOneStep`.
        setLayerMatte(clip.id, layer.id, 'person', { invert: subject === 'background' });
      });
  };
  return (
    <>
      <Chips
        joined={!canPoint}
        label={t('smartSelect')}
        chips={[...SUBJECTS, ...(canPoint ? (['object'] as const) : [])].map((value) => ({
          value,
          label: t(LABELS[value]),
        }))}
        value={isPointing ? 'object' : chosen}
        onChange={choose}
      />
      {isPointing && <Note>{t('objectHintActive')}</Note>}
      {isFinding && <Note>{t('beautyFinding')}</Note>}
      {problem && <Alert>{matteProblem(problem, t)}</Alert>}
      {matte && <Edge matte={matte} clip={clip} change={change} />}
      {!matte && !isPointing && !isFinding && <Note>{t('smartHint')}</Note>}
    </>
  );
}

/**
 * Shown for every kind of matte. The `set` in here hides the store's `set` and reaches only this
 * mask's matte.
 */
function Edge({ matte, clip, change }: Pick<SelectProps, 'clip' | 'change'> & { matte: MatteUse }) {
  const t = useT();
  // The matte is looked up again in the mask that is being changed, and may be null there; the
  // patch is then skipped.
  const set = (patch: Pick<Partial<MatteUse>, 'shrink' | 'feather'>) =>
    change((mask) => mask.matte && Object.assign(mask.matte, patch), false);
  return (
    <>
      <MatteStatus clip={clip} use={matte} />
      <GradeSlider label={t('matteEdge')} value={matte.shrink} onChange={(shrink) => set({ shrink })} />
      <GradeSlider unipolar label={t('feather')} value={matte.feather} onChange={(feather) => set({ feather })} />
    </>
  );
}
