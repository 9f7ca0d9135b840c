/**
 * The sound output of the preview: all media elements play into one stereo bus, which leads to the speakers and meters.
 */

const WINDOW = 2048;

/** The longest delay of the sound, in seconds. */
const MAX_DELAY = 0.3;

/**
 * Smaller changes of the delay aren't made; larger ones are made this slowly, so that voices keep their pitch. In
 * seconds.
 */
const SAME_DELAY = 0.01;
const EASE = 3;

type Graph = {
  context: AudioContext;
  bus: GainNode;
  delay: DelayNode;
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
  const delay = new DelayNode(context, { maxDelayTime: MAX_DELAY });
  bus.connect(delay).connect(speakers).connect(context.destination);

  // The meters are connected before the speakers' gain, so they also work while those are muted.
  const sides = new ChannelSplitterNode(context, { numberOfOutputs: 2 });
  bus.connect(sides);
  const meter = (side: number) => {
    const analyser = new AnalyserNode(context, { fftSize: WINDOW });
    sides.connect(analyser, side);
    return analyser;
  };
  return { context, bus, delay, speakers, meters: [meter(0), meter(1)] };
}

export class SoundBus {
  private graph: Graph | null = null;
  private readonly samples = new Float32Array(WINDOW);
  private delay = 0;

  private ensureGraph(): Graph {
    this.graph ??= newGraph();
    return this.graph;
  }

  /**
   * The browser blocks sound until the user has clicked or typed in the window, so every start of playback calls this.
   */
  resume(): void {
    this.ensureGraph()
      .context.resume()
      .catch(() => {});
  }

  /** Connects an element's sound to the bus. Returns the element's own gain, which starts at 0. */
  route(el: HTMLMediaElement): GainNode {
    const { context, bus } = this.ensureGraph();
    const gain = new GainNode(context, { gain: 0 });
    context.createMediaElementSource(el).connect(gain).connect(bus);
    return gain;
  }

  /**
   * Delays the sound by so many seconds, to match late pictures. At the start of playback the delay changes at once.
   */
  setDelay(seconds: number, isStart: boolean): void {
    const { context, delay } = this.ensureGraph();
    if (!isStart && Math.abs(seconds - this.delay) < SAME_DELAY) return;
    this.delay = seconds;
    const { delayTime } = delay;
    delayTime.cancelScheduledValues(0);
    if (isStart) delayTime.value = seconds;
    else delayTime.setTargetAtTime(seconds, context.currentTime, EASE);
  }

  /** Whether the speakers are muted. That doesn't change the levels. */
  get muted(): boolean {
    return this.graph?.speakers.gain.value === 0;
  }

  set muted(on: boolean) {
    this.ensureGraph().speakers.gain.value = on ? 0 : 1;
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

/** The sound of the viewer. It is here and not in the engine, so that it can be used before that has loaded. */
export const viewerSound = new SoundBus();
