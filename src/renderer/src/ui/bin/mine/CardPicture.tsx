import type { LucideIcon } from 'lucide-react';
import { useState } from 'react';

/** A picture, or an icon where there is none or it can't be shown. */
export function CardPicture({ src, icon: Icon }: { src: string | undefined; icon: LucideIcon }) {
  const [broken, setBroken] = useState('');
  if (!src || src === broken) return <Icon size={18} strokeWidth={1.75} />;
  return <img src={src} alt="" loading="lazy" decoding="async" draggable={false} onError={() => setBroken(src)} />;
}
