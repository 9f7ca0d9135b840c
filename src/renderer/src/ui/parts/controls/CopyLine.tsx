/** A line for a terminal, with a button that copies it. */

import { Check, Copy } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useT } from '#window/i18n/index.ts';
import { IconButton } from './Button.tsx';
import css from './CopyLine.module.css';

/** How long the button says that it has copied, in milliseconds. */
const SHOWN_FOR = 1500;

export function CopyLine({ line }: { line: string }) {
  const t = useT();
  const [copied, setCopied] = useState(false);
  useEffect(() => {
    if (!copied) return;
    const timer = setTimeout(() => setCopied(false), SHOWN_FOR);
    return () => clearTimeout(timer);
  }, [copied]);
  const copy = () =>
    navigator.clipboard.writeText(line).then(
      () => setCopied(true),
      () => {},
    );
  return (
    <div className={css.line}>
      <code dir="ltr">{line}</code>
      <IconButton icon={copied ? Check : Copy} label={t('copy')} onClick={copy} />
    </div>
  );
}
