/** The film's talk as text: to find a place in it, to cut the film by its words, and to correct them. */

import { Scissors, TriangleAlert } from 'lucide-react';
import { useLayoutEffect, useMemo, useState } from 'react';
import type { Project } from '#shared/project.ts';
import { transcriptItems, withUnheard } from '#shared/speech/transcript.ts';
import { clock } from '#shared/timecode.ts';
import { counted, useT } from '#window/i18n/index.ts';
import {
  cutPickedText,
  defaultSources,
  filmEnd,
  isPickLocked,
  pickedRange,
  showText,
  useTranscript,
} from '#window/state/store.ts';
import { Button } from '../../parts/controls/Button.tsx';
import { Alert } from '../../parts/panels/Alert.tsx';
import { Note } from '../../parts/panels/Section.tsx';
import {
  HeardFiles,
  ListeningState,
  NoTalk,
  NothingHeard,
  SpokenLang,
  useSpokenLang,
} from '../../speech/Listening.tsx';
import { useCaptionSources, useHeardWords, useSettledProject } from '../../speech/useHeardWords.ts';
import { TalkText } from './TalkText.tsx';
import css from './Transcript.module.css';
import { usePickLimits } from './usePickLimits.ts';

/**
 * The data runs one way: the settled film gives its sources, the ticked ones are listened to, and
 * their words become items. These go to `TalkText` as a prop and to the transcript store, from
 * which the footer takes them.
 */
export function TranscriptPanel() {
  const t = useT();
  const film = useSettledProject();
  const sources = useCaptionSources(film);
  const [lang, setLang] = useSpokenLang();
  /** Null as long as nobody has ticked anything. */
  const [ticked, setTicked] = useState<string[] | null>(null);
  // An empty list is a choice too, and stays empty; the defaults apply just to null.
  const wanted = ticked ?? defaultSources(film, [], sources);
  // Keeps the order of the sources and drops ticked files that are no longer among them. With the
  // sources a and b, the ticks b, x, a become a, b.
  const ids = sources.map(({ asset }) => asset.id).filter((id) => wanted.includes(id));
  const heard = useHeardWords(film, sources, ids, lang);
  const { words, isBusy, problem, unheard } = heard;
  const end = filmEnd(film);
  // The identity of this array matters: a new one is sent to the store again, and in `TalkText` it
  // ends a correction that is under way.
  const items = useMemo(() => withUnheard(transcriptItems(words, end), unheard), [words, end, unheard]);

  // A layout effect runs before the browser paints, so the store doesn't lag behind the text on
  // the screen.
  useLayoutEffect(() => showText(items, isBusy), [items, isBusy]);
  // This is separate because its cleanup must run when the panel goes away. As a cleanup of the
  // effect above, it would also empty the store between two versions of the items.
  useLayoutEffect(() => () => showText([]), []);

  return (
    <div className={`${css.panel} column`}>
      <Note>{t('txHint')}</Note>
      {sources.length === 0 ? (
        <NoTalk film={film} />
      ) : (
        <>
          <SpokenLang lang={lang} disabled={isBusy} onChange={setLang} />
          <HeardFiles sources={sources} chosen={ids} disabled={isBusy} onChange={setTicked} />
          <ListeningState heard={heard} />
          {!items.length && !isBusy && !problem && (
            <NothingHeard film={film} sources={sources} files={ids} onListen={({ asset }) => setTicked([asset.id])} />
          )}
        </>
      )}
      {items.length > 0 && (
        <>
          <TalkText items={items} lang={lang} />
          <Foot film={film} words={words.length} end={end} />
        </>
      )}
    </div>
  );
}

/**
 * `words` is the number of words in the whole talk, not in the pick.
 */
type FootProps = { film: Project; words: number; end: number };

function Foot({ film, words, end }: FootProps) {
  const t = useT();
  // Without a selector, any change in the transcript store draws the footer again. `pickedRange`
  // and `isPickLocked` are plain calls that subscribe to nothing, so they count on this.
  const { items, sel } = useTranscript();
  // Null when there is nothing to cut, which also disables the button and leaves out its numbers.
  const range = pickedRange();
  const limits = usePickLimits(film, range);
  const first = sel ? Math.min(sel.a, sel.b) : 0;
  // The end of a slice isn't included, hence the 1. A pick with a = 7 and b = 4 takes the items 4
  // to 7, and if one of them is a pause, 3 words are counted.
  const picked = sel ? items.slice(first, Math.max(sel.a, sel.b) + 1).filter(({ kind }) => kind === 'word').length : 0;
  return (
    <footer className={css.foot}>
      {isPickLocked() && <Alert>{t('autoCutLocked')}</Alert>}
      {limits ? (
        // In the place of another line: a text that moved at a click couldn't be double-clicked.
        <span className={css.limits} role="alert" data-tip={limits}>
          <TriangleAlert size={13} />
          {limits}
        </span>
      ) : (
        <span>
          {counted(words, t('autoCapWordsCount'))} · <span className="ltr">{clock(end)}</span>
        </span>
      )}
      <Button icon={Scissors} look="primary" hint={t('txCutTip')} disabled={!range} onClick={cutPickedText}>
        {t('txCut')}
        {range && (
          <>
            {' ('}
            {picked > 0 && `${counted(picked, t('autoCapWordsCount'))} · `}
            {(range.end - range.start).toFixed(1)} {t('txSeconds')})
          </>
        )}
      </Button>
    </footer>
  );
}
