/** Where all sound of the preview comes together: one stereo bus, the speakers behind it, and the meters beside it. */

const WINDOW = 2048;

type Graph = { context: AudioContext; bus: GainNode; speakers: GainNode; meters: [AnalyserNode, AnalyserNode] };

function newGraph(): Graph {
  const context = new AudioContext({ latencyHint: 'interactive' });
  const bus = new GainNode(context, {
    channelCount: 2,
    channelCountMode: 'explicit',
    channelInterpretation: 'speakers',
  });
  const speakers = new GainNode(context);
  bus.connect(speakers).connect(context.destination);

  // The meters hear what plays even while the speakers are off.
  const sides = new ChannelSplitterNode(context, { numberOfOutputs: 2 });
  bus.connect(sides);
  const meter = (side: number) => {
    const analyser = new AnalyserNode(context, { fftSize: WINDOW });
    sides.connect(analyser, side);
    return analyser;
  };
  return { context, bus, speakers, meters: [meter(0), meter(1)] };
}

export class SoundBus {
  private graph: Graph | null = null;
  private readonly samples = new Float32Array(WINDOW);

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
