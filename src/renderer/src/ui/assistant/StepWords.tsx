/** One line on a tool's call: in English the tool's own words, in Arabic what the tool does in general. */

import { aiTool } from '#shared/assistant/tools.ts';
import { useT } from '#window/i18n/index.ts';
import { useStore } from '#window/state/store.ts';

type StepWordsProps = { tool: string; ok: boolean; line: string };

export function StepWords({ tool, ok, line }: StepWordsProps) {
  const t = useT();
  const isArabic = useStore((state) => state.lang === 'ar');
  if (!isArabic) {
    return (
      <span dir="ltr">
        <b>{tool}</b> {line}
      </span>
    );
  }
  return (
    <span data-tip={line}>
      {aiTool(tool)?.ar ?? tool}
      {!ok && ` — ${t('chatStepFailed')}`}
    </span>
  );
}
