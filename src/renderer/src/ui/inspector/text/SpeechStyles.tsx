/** The ways in which a text is spoken: lit up word by word, with an echo, on a wave, in lines of one width. */

import type { ReactNode } from 'react';
import type { Clip } from '#shared/project.ts';
import { DEFAULT_TEXT, type TextStyle } from '#shared/text/style.ts';
import { familyList, installed, SCRIPT_FONTS } from '#window/engine/fonts.ts';
import { useT } from '#window/i18n/index.ts';
import { ECHO, EXTRA_COLOR, setSpeechStyle, WAVE } from '#window/state/store.ts';
import { Check } from '../../parts/controls/Check.tsx';
import { Note, Row, Section } from '../../parts/panels/Section.tsx';
import { Swatches } from './Swatches.tsx';
import css from './TextExtras.module.css';

export function SpeechStyles({ clip: { id, text = DEFAULT_TEXT } }: { clip: Clip }) {
  const t = useT();
  const { karaoke, echo, wave, stack } = text;
  const change = (patch: Parameters<typeof setSpeechStyle>[1]) => setSpeechStyle(id, patch);
  return (
    <Section title={t('speechTitle')}>
      <Check
        label={t('speechKaraoke')}
        checked={!!karaoke}
        onChange={(on) => change({ karaoke: on ? EXTRA_COLOR : null })}
      />
      {karaoke && (
        <More>
          <Swatches label={t('color')} value={karaoke} onPick={(color) => change({ karaoke: color })} />
        </More>
      )}
      <Check label={t('speechEcho')} checked={!!echo} onChange={(on) => change({ echo: on ? ECHO : null })} />
      {echo && (
        <More>
          <Swatches label={t('color')} value={echo.color} onPick={(color) => change({ echo: { ...echo, color } })} />
        </More>
      )}
      <Check label={t('speechWave')} checked={!!wave} onChange={(on) => change({ wave: on ? WAVE : null })} />
      <Check label={t('speechStack')} checked={!!stack} onChange={(on) => change({ stack: on })} />
      <Handwriting text={text} onChange={(accent) => change({ accent })} />
    </Section>
  );
}

/** The settings of a style that is on. */
function More({ children }: { children: ReactNode }) {
  return <div className={css.more}>{children}</div>;
}

type HandwritingProps = { text: TextStyle; onChange: (accent: TextStyle['accent'] | null) => void };

function Handwriting({ text: { content, accent }, onChange }: HandwritingProps) {
  const t = useT();
  const fonts = SCRIPT_FONTS.filter(installed);
  const lines = content.split(/\r?\n/);
  const [best] = fonts;
  return (
    <>
      <Check
        label={t('speechAccent')}
        hint={best ? undefined : t('speechAccentNoFont')}
        disabled={!best && !accent}
        checked={!!accent}
        onChange={(on) => onChange(on && best ? { line: 0, font: best, color: EXTRA_COLOR } : null)}
      />
      {accent && (
        <More>
          <Row label={t('speechLine')}>
            <select
              aria-label={t('speechLine')}
              value={accent.line}
              onChange={(event) => onChange({ ...accent, line: Number(event.currentTarget.value) })}
            >
              {lines.map((line, i) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: a line is known by its place
                <option key={i} value={i}>
                  {`${i + 1}. ${line}`}
                </option>
              ))}
            </select>
          </Row>
          <Row label={t('font')}>
            <select
              aria-label={t('font')}
              value={accent.font}
              style={{ fontFamily: familyList(accent.font) }}
              onChange={(event) => onChange({ ...accent, font: event.currentTarget.value })}
            >
              {[...new Set([...fonts, accent.font])].map((font) => (
                <option key={font} value={font} style={{ fontFamily: familyList(font) }}>
                  {font}
                </option>
              ))}
            </select>
          </Row>
          <Swatches label={t('color')} value={accent.color} onPick={(color) => onChange({ ...accent, color })} />
          {lines.length < 2 && <Note>{t('speechAccentHint')}</Note>}
        </More>
      )}
    </>
  );
}
