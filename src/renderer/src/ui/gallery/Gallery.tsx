/** The small shared parts on one page, in the development build only: open `#parts`. */

import { Captions, Copy, FolderOpen, Magnet, Move, Plus, Scissors, Trash2, Upload, Wand2 } from 'lucide-react';
import { useState } from 'react';
import { useDir } from '#window/i18n/index.ts';
import { setLang, useStore } from '#window/state/store.ts';
import { Button, IconButton } from '../parts/controls/Button.tsx';
import { Check } from '../parts/controls/Check.tsx';
import { Chips } from '../parts/controls/Chips.tsx';
import { ColorField } from '../parts/controls/ColorField.tsx';
import { NumberBox, Scrub, Slider } from '../parts/controls/Scrub.tsx';
import { Alert } from '../parts/panels/Alert.tsx';
import { Dialog } from '../parts/panels/Dialog.tsx';
import { Fold } from '../parts/panels/Fold.tsx';
import { TooltipLayer } from '../parts/panels/Tooltip.tsx';
import css from './Gallery.module.css';

const SPEEDS = [
  { value: 'slow', label: 'بطيء' },
  { value: 'normal', label: 'عادي' },
  { value: 'fast', label: 'سريع' },
];

export function Gallery() {
  const lang = useStore((state) => state.lang);
  const [value, setValue] = useState(64);
  const [chip, setChip] = useState('normal');
  const [color, setColor] = useState('#2ec4b6');
  const [open, setOpen] = useState(false);
  const [shut, setShut] = useState(false);
  return (
    <main className={css.page} dir={useDir()}>
      <div className={css.row}>
        <Button look="primary" icon={Upload}>
          تصدير
        </Button>
        <Button icon={FolderOpen}>المشاريع</Button>
        <Button look="quiet" icon={Copy}>
          انسخ
        </Button>
        <Button look="danger" icon={Trash2}>
          امسح
        </Button>
        <Button disabled icon={Plus}>
          ضيف
        </Button>
        <Button onClick={() => setLang(lang === 'ar' ? 'en' : 'ar')}>العربية / English</Button>
      </div>
      <div className={css.row}>
        <IconButton icon={Scissors} label="قسّم" shortcut="S" />
        <IconButton icon={Magnet} label="المغناطيس" active />
        <IconButton icon={Wand2} label="ظبط تلقائي" disabled />
        <IconButton icon={Trash2} label="امسح" small />
      </div>
      <div className={css.panel}>
        <Fold icon={Move} title="المكان والحجم" summary="100%" open={!shut} onToggle={() => setShut(!shut)}>
          <Slider label="الظهور" value={value} min={0} max={100} unit="%" onChange={setValue} />
          <Slider label="الدوران" value={value - 64} min={-180} max={180} unit="°" onChange={(v) => setValue(v + 64)} />
          <div className={css.row}>
            <Scrub label="العرض" value={value} onChange={setValue} />
            <NumberBox label="العرض" value={value} onChange={setValue} />
            <input type="text" placeholder="دوّر…" />
          </div>
          <div className={css.row}>
            <Check label="ضل" checked={chip === 'slow'} onChange={(slow) => setChip(slow ? 'slow' : 'normal')} />
            <ColorField label="اللون" value={color} onChange={setColor} />
          </div>
          <Chips label="السرعة" chips={SPEEDS} value={chip} onChange={setChip} />
          <Chips label="السرعة" chips={SPEEDS} value={chip} onChange={setChip} joined />
        </Fold>
        <Fold icon={Captions} title="الصوت" line="علوّ الصوت" open={shut} onToggle={() => setShut(!shut)}>
          <span />
        </Fold>
      </div>
      <Alert action={<Button look="quiet">جرّب تاني</Button>}>المشروع ماتحفظش</Alert>
      <Button onClick={() => setOpen(true)}>افتح</Button>
      {open && (
        <Dialog
          icon={Upload}
          title="تصدير الفيديو"
          line="اختار الجودة، والباقي علينا"
          onClose={() => setOpen(false)}
          footer={<Button look="primary">تصدير</Button>}
        >
          <Slider label="الجودة" value={value} min={0} max={100} onChange={setValue} />
        </Dialog>
      )}
      <TooltipLayer />
    </main>
  );
}
