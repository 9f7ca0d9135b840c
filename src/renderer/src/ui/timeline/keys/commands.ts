/** What can be done with the key rows and the picked keyframes. */

import { ChartSpline, ChevronLeft, ChevronRight, Diamond } from 'lucide-react';
import * as store from '#window/state/store.ts';
import { type Commands, clipPicked } from '../../parts/input/command.ts';

const shown = (state: store.EditorState) => state.keyRows && !!store.pickedClip(state);
const picked = ({ keySel }: store.EditorState) => !!keySel?.keys.length;

function jump(dir: number): void {
  const [id] = store.get().selection;
  if (id) store.jumpToKey(id, dir);
}

export const keyCommands = {
  keyRows: {
    label: 'keyRows',
    icon: Diamond,
    keys: ['KeyU'],
    run: () => store.toggleKeyRows(),
    active: ({ keyRows }) => keyRows,
  },
  cvEditor: {
    label: 'cvEditor',
    icon: ChartSpline,
    keys: ['shift+F3'],
    run: () => store.toggleKeyGraph(),
    active: ({ keyGraph }) => keyGraph,
  },
  keyPrev: {
    label: 'keyPrev',
    icon: ChevronLeft,
    keys: ['alt+ArrowUp'],
    repeat: true,
    run: () => jump(-1),
    possible: clipPicked,
  },
  keyNext: {
    label: 'keyNext',
    icon: ChevronRight,
    keys: ['alt+ArrowDown'],
    repeat: true,
    run: () => jump(1),
    possible: clipPicked,
  },
  keysHere: { label: 'keysHere', keys: ['shift+KeyS'], run: store.toggleKeysHere, possible: shown },
  keysAll: { label: 'keysAll', keys: ['shift+KeyA'], run: store.selectAllKeys, possible: shown },
  easyEase: { label: 'easyEase', keys: ['F9'], run: () => store.setKeysInterp('easy'), possible: picked },
  easyEaseIn: { label: 'easyEaseIn', keys: ['shift+F9'], run: () => store.setKeysInterp('easyIn'), possible: picked },
  easyEaseOut: {
    label: 'easyEaseOut',
    keys: ['mod+shift+F9'],
    run: () => store.setKeysInterp('easyOut'),
    possible: picked,
  },
  interpLinear: { label: 'interpLinear', run: () => store.setKeysInterp('linear'), possible: picked },
  interpHold: { label: 'interpHold', run: () => store.setKeysInterp('hold'), possible: picked },
} satisfies Commands;
