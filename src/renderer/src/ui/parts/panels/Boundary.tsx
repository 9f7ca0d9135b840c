/** Keeps a fault in one part of the window from taking the rest with it. */

import { TriangleAlert } from 'lucide-react';
import { Component, type ReactNode, useEffect } from 'react';
import { useDir, useT } from '#window/i18n/index.ts';
import { useStore } from '#window/state/store.ts';
import { Button } from '../controls/Button.tsx';
import css from './Boundary.module.css';

type BoundaryProps = {
  children: ReactNode;
  /** What stands in the place of a part that failed; `retry` draws the part again. */
  fallback?: (retry: () => void) => ReactNode;
};

export class Boundary extends Component<BoundaryProps, { failed: boolean }> {
  override state = { failed: false };

  static getDerivedStateFromError() {
    return { failed: true };
  }

  retry = () => this.setState({ failed: false });

  override render() {
    const { children, fallback = (retry) => <Failed onRetry={retry} /> } = this.props;
    return this.state.failed ? fallback(this.retry) : children;
  }
}

/**
 * Says that a panel failed. An undo, an edit or another clip may be all it needs: after these it is drawn again by
 * itself.
 */
function Failed({ onRetry }: { onRetry: () => void }) {
  const t = useT();
  const dir = useDir();
  useEffect(
    () =>
      useStore.subscribe((now, before) => {
        if (now.past !== before.past || now.selection !== before.selection) onRetry();
      }),
    [onRetry],
  );
  return (
    <div className={css.failed} dir={dir} role="alert">
      <TriangleAlert size={20} strokeWidth={1.5} />
      <p>{t('panelFailed')}</p>
      <Button onClick={onRetry}>{t('retry')}</Button>
    </div>
  );
}
