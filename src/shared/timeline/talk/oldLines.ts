/**
 * Ties lines to their talk that don't know it yet: those of subtitle files, and of earlier versions, which didn't save in
 * which clip a line was heard.
 */

import { hasSound, listClips, withClips } from '../../motion/clipTime.ts';
import type { Clip, Project, SequenceFields } from '../../project.ts';
import { lineWords } from '../../text/lines.ts';
import { clipEnd, type Span, spanOf, TOUCH } from '../tracks.ts';

type Clips = SequenceFields['clips'];

/** The words of a line, or all of its time where it has none. */
function spokenIn(line: Clip): [Span, ...Span[]] {
  const [first, ...rest] = lineWords(line);
  return first ? [first, ...rest] : [spanOf(line)];
}

function isUnder(clip: Clip, t: number): boolean {
  return clip.start <= t + TOUCH && t < clipEnd(clip) + TOUCH;
}

/** Seconds by which a heard word can lie outside the clip that says it. */
const ROUNDED = 0.05;

function isOldLine({ fromSpeech, heardIn }: Clip): boolean {
  return !!fromSpeech && heardIn === undefined;
}

type Lanes = Pick<SequenceFields, 'tracks' | 'clips'>;

/**
 * Returns what ties lines to the talk under them, for good, and only where it is plain which clip that is: tied to a wrong
 * one, they would be deleted with it. Where videos are heard under every word, they are the talk, and other sounds are
 * music; but not where a word goes on past its video, or a video is quieter than a sound.
 */
export function talkTies({ tracks, clips }: Lanes, assets: Project['assets']): (lines: readonly Clip[]) => Clip[] {
  const videoOf = (clip: Clip) => (clip.kind === 'video' && !clip.nest ? clip : clips[clip.linkedTo ?? '']);
  const rank = new Map(tracks.map(({ id }, i) => [id, i]));
  const depth = ({ trackId }: Clip) => rank.get(trackId) ?? 0;
  const heard = listClips(clips)
    .filter((clip) => !clip.muted && (clip.nest || hasSound(clip, assets[clip.assetId ?? ''])))
    .map((sound) => ({ sound, video: videoOf(sound) }))
    .sort((a, b) => depth(b.video ?? b.sound) - depth(a.video ?? a.sound));
  /** The hindmost video that is heard at a time, and the sounds that are no video's. */
  const heardAt = (t: number) => {
    const here = heard.filter(({ sound }) => isUnder(sound, t));
    return { talk: here.find(({ video }) => video), others: here.filter(({ video }) => !video) };
  };

  return (lines) => {
    const words = lines.flatMap(spokenIn);
    const videosTalk = words.every(({ start, end }) => {
      const by = Math.min(ROUNDED, (end - start) / 2);
      const { talk, others } = heardAt(start + by);
      const isWhole = talk && heardAt(end - by).talk?.video?.assetId === talk.video?.assetId;
      return isWhole && others.every(({ sound }) => sound.volume <= talk.sound.volume);
    });
    const soundsTalk = !videosTalk && words.every(({ start, end }) => !heardAt((start + end) / 2).talk);

    return lines.map((line) => {
      const [{ start, end }] = spokenIn(line);
      const { talk, others } = heardAt((start + end) / 2);
      if (talk?.video && (videosTalk || !others.length)) return { ...line, heardIn: talk.video.id };
      const isAlone = soundsTalk && others.length === 1 && !others[0]!.sound.nest;
      return { ...line, heardIn: isAlone ? others[0]!.sound.id : null };
    });
  };
}

/** The clips with these lines tied to the talk under them; without `lines`, those of earlier versions. */
export function tieLinesToTalk(
  lanes: Lanes,
  assets: Project['assets'],
  lines: readonly Clip[] = listClips(lanes.clips).filter(isOldLine),
): Clips {
  return lines.length ? withClips(lanes.clips, talkTies(lanes, assets)(lines)) : lanes.clips;
}
