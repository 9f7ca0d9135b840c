/** What a call of a tool did, or why it failed: in English by the tool's own words, in Arabic by what such tools do. */

import { TOOL_AR } from '#shared/assistant/labels.ts';
import { entry } from '#window/assistant/tool.ts';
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
      {entry(TOOL_AR, tool) ?? tool}
      {!ok && ` — ${t('chatStepFailed')}`}
    </span>
  );
}
