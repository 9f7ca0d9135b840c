/** Where all sound of the preview comes together: one stereo bus, the speakers behind it, and the meters beside it. */

const WINDOW = 2048;

/** The longest that the sound waits, in seconds. */
const MAX_WAIT = 0.3;

/** A change of the wait that nobody would notice, and how slowly others come so that no voice is bent, in seconds. */
const SAME_WAIT = 0.01;
const EASE = 3;

type Graph = {
  context: AudioContext;
  bus: GainNode;
  wait: DelayNode;
  speakers: GainNode;
  meters: [AnalyserNode, AnalyserNode];
};

function newGraph(): Graph {
  const context = new AudioContext({ latencyHint: 'interactive' });
  const bus = new GainNode(context, {
    channelCount: 2,
    channelCountMode: 'explicit',
    channelInterpretation: 'speakers',
  });
  const speakers = new GainNode(context);
  const wait = new DelayNode(context, { maxDelayTime: MAX_WAIT });
  bus.connect(wait).connect(speakers).connect(context.destination);

  // The meters hear what plays even while the speakers are off.
  const sides = new ChannelSplitterNode(context, { numberOfOutputs: 2 });
  bus.connect(sides);
  const meter = (side: number) => {
    const analyser = new AnalyserNode(context, { fftSize: WINDOW });
    sides.connect(analyser, side);
    return analyser;
  };
  return { context, bus, wait, speakers, meters: [meter(0), meter(1)] };
}

export class SoundBus {
  private graph: Graph | null = null;
  private readonly samples = new Float32Array(WINDOW);
  private waits = 0;

  private made(): Graph {
    this.graph ??= newGraph();
    return this.graph;
  }

  /** Sound stays held back until the user has done something in the window, so each start asks for it again. */
  resume(): void {
    this.made()
      .context.resume()
      .catch(() => {});
  }

  /** Leads an element's sound into the bus. The gain is its own, and begins at 0. */
  route(el: HTMLMediaElement): GainNode {
    const { context, bus } = this.made();
    const gain = new GainNode(context, { gain: 0 });
    context.createMediaElementSource(el).connect(gain).connect(bus);
    return gain;
  }

  /** Has the sound wait for its pictures, for so many seconds; from one moment to the next if nothing is heard yet. */
  waitFor(seconds: number, isStart: boolean): void {
    const { context, wait } = this.made();
    if (!isStart && Math.abs(seconds - this.waits) < SAME_WAIT) return;
    this.waits = seconds;
    const { delayTime } = wait;
    delayTime.cancelScheduledValues(0);
    if (isStart) delayTime.value = seconds;
    else delayTime.setTargetAtTime(seconds, context.currentTime, EASE);
  }

  /** Whether the speakers are off, which leaves the levels as they are. */
  get muted(): boolean {
    return this.graph?.speakers.gain.value === 0;
  }

  set muted(on: boolean) {
    this.made().speakers.gain.value = on ? 0 : 1;
  }

  /** The loudest sample of the last moment, left and right; 1 is full scale. */
  levels(): [left: number, right: number] {
    if (!this.graph) return [0, 0];
    const [left, right] = this.graph.meters;
    return [this.peak(left), this.peak(right)];
  }

  private peak(meter: AnalyserNode): number {
    meter.getFloatTimeDomainData(this.samples);
    let peak = 0;
    for (const sample of this.samples) peak = Math.max(peak, Math.abs(sample));
    return peak;
  }
}

/** The viewer’s. It is known before the rest of the engine has come. */
export const viewerSound = new SoundBus();
