/** What can be done with the key rows and the picked keyframes. */

import { ChartSpline, ChevronLeft, ChevronRight, Diamond } from 'lucide-react';
import * as store from '#window/state/store.ts';
import { type Commands, hasPickedClip } from '../../parts/input/command.ts';

/**
 * The switch can be on while no clip is picked, and then there are no rows to work on.
 */
const areKeyRowsShown = (state: store.EditorState) => state.keyRows && !!store.pickedClip(state);
/**
 * False both without a selection and with an empty one.
 */
const hasPickedKeys = ({ keySel }: store.EditorState) => !!keySel?.keys.length;

/**
 * Goes by the first selected clip only, and does nothing when none is selected. A `dir` of -1 is
 * for the previous keyframe and 1 for the next.
 */
function jump(dir: number): void {
  const [id] = store.get().selection;
  if (id) store.jumpToKey(id, dir);
}

/**
 * `satisfies` checks the entries against `Commands` but keeps their exact names in the type, so an
 * id such as `keyPrev` stays known.
 */
export const keyCommands = {
  keyRows: {
    label: 'keyRows',
    icon: Diamond,
    keys: ['KeyU'],
    // Called without a value to switch to and fro, while the close button in the rows' head passes
    // false.
    run: () => store.toggleKeyRows(),
    active: ({ keyRows }) => keyRows,
  },
  cvEditor: {
    label: 'cvEditor',
    icon: ChartSpline,
    keys: ['shift+F3'],
    // Leaves `graphProp` as it is, so the rows choose which property to graph.
    run: () => store.toggleKeyGraph(),
    active: ({ keyGraph }) => keyGraph,
  },
  keyPrev: {
    label: 'keyPrev',
    icon: ChevronLeft,
    keys: ['alt+ArrowUp'],
    repeat: true,
    run: () => jump(-1),
    possible: hasPickedClip,
  },
  keyNext: {
    label: 'keyNext',
    icon: ChevronRight,
    keys: ['alt+ArrowDown'],
    repeat: true,
    run: () => jump(1),
    possible: hasPickedClip,
  },
  keysHere: { label: 'keysHere', keys: ['shift+KeyS'], run: store.toggleKeysHere, possible: areKeyRowsShown },
  keysAll: { label: 'keysAll', keys: ['shift+KeyA'], run: store.selectAllKeys, possible: areKeyRowsShown },
  easyEase: { label: 'easyEase', keys: ['F9'], run: () => store.setKeysInterp('easy'), possible: hasPickedKeys },
  easyEaseIn: {
    label: 'easyEaseIn',
    keys: ['shift+F9'],
    run: () => store.setKeysInterp('easyIn'),
    possible: hasPickedKeys,
  },
  easyEaseOut: {
    label: 'easyEaseOut',
    keys: ['mod+shift+F9'],
    run: () => store.setKeysInterp('easyOut'),
    possible: hasPickedKeys,
  },
  interpLinear: { label: 'interpLinear', run: () => store.setKeysInterp('linear'), possible: hasPickedKeys },
  interpHold: { label: 'interpHold', run: () => store.setKeysInterp('hold'), possible: hasPickedKeys },
} satisfies Commands;
