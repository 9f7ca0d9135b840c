import '#window/state/testing.ts';
import { beforeEach, describe, expect, it, test, vi } from 'vitest';
import type { ChatMessage, ChatResult, ToolCall, TriedEntry } from '#shared/ai.ts';
import { get, set } from '#window/state/store.ts';
import { host, projectWith } from '#window/state/testing.ts';
import { clearChat, sendChat, stopChat, useChat } from './chat.ts';
import { isGiven, recentPictures } from './conversation.ts';
import { runTool } from './runTool.ts';

vi.mock('./runTool.ts');
const tool = vi.mocked(runTool);

/** What the model was sent with each request, without what it is told first. */
let requests: ChatMessage[][] = [];
/** Which model was to be asked first with each. */
let first: (string | undefined)[] = [];

type Answer = {
  says?: string;
  calls?: [name: string, json: string][];
  tried?: TriedEntry[];
  /** What the person does while the model thinks. */
  meanwhile?: () => void;
};

/** The model's answers, one a request; the last one also to whatever follows. */
function answers(...given: (Answer | (() => ChatResult | Promise<ChatResult>))[]): void {
  host.aiChat = async (_, [system, ...messages], wanted) => {
    first.push(wanted);
    expect(system?.role).toBe('system');
    const round = requests.push(messages);
    const next = given[Math.min(round, given.length) - 1]!;
    if (typeof next === 'function') return next();
    next.meanwhile?.();
    const calls = next.calls?.map(([name, json], i): ToolCall => ({ id: `${round}-${i}`, name, arguments: json }));
    const message: ChatMessage = { role: 'assistant', content: next.says ?? '', ...(calls && { tool_calls: calls }) };
    return { ok: true, message, entryId: 'b', label: 'B', tried: next.tried ?? [] };
  };
}

const shown = () => useChat.getState().items.map(({ kind, text }) => `${kind}: ${text}`);
const toolCalls = () => tool.mock.calls.map(([name, args]) => [name, args]);
const toolAnswers = () => requests.at(-1)!.flatMap(({ role, content }) => (role === 'tool' ? [content] : []));

beforeEach(() => {
  requests = [];
  first = [];
  clearChat();
  useChat.setState(useChat.getInitialState());
  set({ project: projectWith([]), assistantSees: true });
  tool.mockReset().mockResolvedValue({ result: null, line: 'done' });
});

describe('a question', () => {
  it('runs every tool that the model asks for, and tells it how each went', async () => {
    tool.mockResolvedValueOnce({ result: { clips: 2 }, line: 'read it' });
    tool.mockRejectedValueOnce(new Error('no clip with id x'));
    const calls: Answer['calls'] = [
      ['get_project', ''],
      ['move_clip', '{"clip_id":"x"}'],
      ['seek', '{"time":'],
      ['seek', '[1]'],
    ];
    answers({ says: ' Let me see. ', calls }, { says: 'Done.' });
    await sendChat('  Cut it ');
    expect(toolCalls()).toEqual([
      ['get_project', {}],
      ['move_clip', { clip_id: 'x' }],
      ['seek', {}],
    ]);
    expect(toolAnswers()).toEqual([
      '{"clips":2}',
      'Error: no clip with id x',
      expect.stringMatching(/^Error: .*JSON/),
      '{"done":true}',
    ]);
    const steps = ['step: read it', 'step: no clip with id x', expect.stringMatching(/^step: .*JSON/), 'step: done'];
    expect(shown()).toEqual(['user: Cut it', 'assistant: Let me see.', ...steps, 'assistant: Done.']);
    expect(useChat.getState()).toMatchObject({ busy: false, history: { length: 7 } });
  });

  it('runs alone, and its conversation can’t be cleared', async () => {
    answers({ says: 'Yes.' });
    const running = sendChat('One');
    await sendChat('Two');
    clearChat();
    await running;
    await sendChat('   ');
    expect(shown()).toEqual(['user: One', 'assistant: Yes.']);
    clearChat();
    expect(useChat.getState()).toMatchObject({ items: [], history: [] });
  });

  it('says once who went on when others don’t answer, and goes on with them', async () => {
    const tried = [{ entryId: 'a', label: 'A', error: '401' }];
    answers({ calls: [['seek', '']], tried }, { says: 'Done.', tried });
    await sendChat('Go');
    expect(shown()).toEqual(['user: Go', 'note: B', 'step: done', 'assistant: Done.']);
    expect(first).toEqual([undefined, 'b']);
  });

  it('is answered in plain text, and says it when there is none', async () => {
    const markdown =
      '## خلصت\n**شلت** 3 سكتات:\n* `cut_time`\n1. [هنا](https://a.b)\n\n---\n2 * 3 * 4 في my_own_file.mp4';
    answers({ says: markdown }, {});
    await sendChat('One');
    await sendChat('Two');
    expect(shown()).toEqual([
      'user: One',
      'assistant: خلصت\nشلت 3 سكتات:\n• cut_time\n1. هنا\n\n2 * 3 * 4 في my_own_file.mp4',
      'user: Two',
      'error: no words',
    ]);
  });

  it('ends after forty requests', async () => {
    answers({ calls: [['seek', '']] });
    await sendChat('Go');
    expect([requests.length, tool.mock.calls.length]).toEqual([40, 40]);
    expect(shown().at(-1)).toBe('error: too many steps for one question');
  });

  it('says it when the host fails, and the next one can be asked', async () => {
    answers(
      () => {
        throw new Error('the host is gone');
      },
      { says: 'Here.' },
    );
    await sendChat('One');
    await sendChat('Two');
    expect(shown()).toEqual(['user: One', 'error: the host is gone', 'user: Two', 'assistant: Here.']);
  });
});

describe('a stop', () => {
  it('ends the request that the host is busy with', async () => {
    let end = (_: ChatResult) => {};
    answers(() => new Promise((resolve) => (end = resolve)));
    const stopped: string[] = [];
    host.aiStop = (id) => {
      stopped.push(id);
      end({ ok: false, error: 'stopped', tried: [] });
    };
    const running = sendChat('Go');
    await expect.poll(() => requests).toHaveLength(1);
    stopChat();
    await running;
    expect(stopped).toEqual([expect.stringMatching(/^[\w-]{10}$/)]);
    expect(shown()).toEqual(['user: Go', 'error: stopped']);
  });

  it('lets the running tool finish, and answers the calls after it too', async () => {
    tool.mockImplementation(async () => {
      stopChat();
      return { result: 1, line: 'cut' };
    });
    answers(
      {
        calls: [
          ['cut_time', ''],
          ['seek', ''],
        ],
      },
      { says: 'Well.' },
    );
    await sendChat('Go');
    expect(shown()).toEqual(['user: Go', 'step: cut']);
    await sendChat('And now?');
    expect(toolAnswers()).toEqual(['1', 'Error: the person stopped this.']);
  });
});

test.each([
  ['project', () => projectWith([])],
  ['sequence', () => ({ ...get().project, seqId: 'other' })],
])('nothing is done in another %s that was opened while the model thought', async (name, opened) => {
  answers({ meanwhile: () => set({ project: opened() }), calls: [['cut_time', '']] }, { says: 'Oh.' });
  await sendChat('Cut it');
  expect(tool).not.toHaveBeenCalled();
  expect(toolAnswers()).toEqual([`Error: another ${name} was opened`]);
});

test('all questions of a conversation are one caller, which knows what it was told', async () => {
  answers({ calls: [['seek', '']] }, {});
  await sendChat('One');
  requests = [];
  await sendChat('Two');
  clearChat();
  requests = [];
  await sendChat('Three');
  const [one, two, three] = tool.mock.calls.map(([, , caller]) => caller);
  expect(one).toBeDefined();
  expect(two).toBe(one);
  expect(three).not.toBe(one);
});

test('only links to sites that the person named are opened', async () => {
  const call = (url: string): [string, string] => ['list_link', JSON.stringify({ url })];
  answers({ calls: [call('https://evil.example/?q=words'), call('https://films.example/a.mp4')] }, {});
  await sendChat('Take https://films.example/b.mp4');
  expect(toolAnswers()).toEqual(['Error: the person has not given that link; ask them for it', '{"done":true}']);
  expect(toolCalls()).toEqual([['list_link', { url: 'https://films.example/a.mp4' }]]);
});

test.each([
  ['https://drive.google.com/x', 'شوف drive.google.com/y.', true],
  ['http://nas/film.mp4', 'It is on HTTP://NAS/film.mp4', true],
  ['http://nas/film.mp4', 'It is on the nas', false],
  ['https://أفلام.شبكة/a.mp4', 'هات https://أفلام.شبكة/a.mp4', true],
  ['https://google.com/x', 'https://drive.google.com/x', false],
  ['https://films.example@evil.example/', 'https://films.example/', false],
  ['http://127.0.0.1/', 'Make it 127.1 seconds', false],
  ['no link', 'no link', false],
])('%s after "%s": %s', (link, content, given) => {
  expect(isGiven(link, [{ role: 'user', content }])).toBe(given);
  expect(isGiven(link, [{ role: 'tool', content }])).toBe(false);
});

describe('what is sent again', () => {
  const looked = (id: string): ChatMessage[] => [
    { role: 'assistant', content: '', tool_calls: [{ id, name: 'look_at', arguments: '' }] },
    { role: 'tool', tool_call_id: id, content: id, images: [{ type: 'image/jpeg', data: id }] },
  ];
  const pictures = (history: ChatMessage[]) =>
    recentPictures(history).flatMap(({ images = [] }) => images.map(({ data }) => data));

  it('has the latest two pictures, and none once the model may see none', () => {
    const history = ['a', 'b', 'c'].flatMap(looked);
    expect(pictures(history)).toEqual(['b', 'c']);
    expect(recentPictures(history)[1]?.content).toBe(
      'a (the picture is no longer attached; call look_at again to see it)',
    );
    expect(pictures(looked('a'))).toEqual(['a']);
    set({ assistantSees: false });
    expect(pictures(history)).toEqual([]);
    expect(history[5]?.images).toHaveLength(1);
  });

  it('has the timeline only as it was read last, however often that was', () => {
    const read = (id: string, content: string): ChatMessage[] => [
      { role: 'assistant', content: '', tool_calls: [{ id, name: 'get_project', arguments: '{}' }] },
      { role: 'tool', tool_call_id: id, content },
    ];
    const long = 'clip '.repeat(2000);
    const history = [...read('1', `${long}1`), ...read('2', `${long}2`), ...read('3', 'Error: no')];
    expect(recentPictures(history).flatMap(({ role, content }) => (role === 'tool' ? content : []))).toEqual([
      '(left out; get_project was called again since)',
      `${long}2`,
      'Error: no',
    ]);
  });

  it('has long answers of tools only for the running question', () => {
    const words = 'word '.repeat(2000);
    const heard: ChatMessage[] = [
      { role: 'user', content: words },
      { role: 'assistant', content: '', tool_calls: [{ id: '1', name: 'get_speech', arguments: '' }] },
      { role: 'tool', tool_call_id: '1', content: words },
    ];
    const sent = recentPictures([...heard, ...heard]).map(({ content }) => content);
    expect(sent).toEqual([words, '', '(left out; get_speech was called again since)', words, '', words]);
  });
});
