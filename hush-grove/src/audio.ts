interface NoiseLayer {
  filter: BiquadFilterNode;
  gain: GainNode;
}

interface SoundGraph {
  context: AudioContext;
  master: GainNode;
  noise: AudioBuffer;
  wind: NoiseLayer;
  leaves: NoiseLayer;
  fire: NoiseLayer;
  water: NoiseLayer;
}

const FADE_IN_SEC = 3;
const NOISE_SEC = 4;
/** Exponential ramps cannot reach 0. */
const SILENCE = 0.0001;

/** One loop of soft noise and a few oscillators; no recorded sound. Plays until the page goes away. */
export class Ambience {
  on = false;
  muted = false;
  vol = 0.9;
  wind = 0.625;
  t = 0;
  private graph: SoundGraph | undefined;
  private nextCrackle = 1;
  private nextCricket = 0.5;
  private nextOwl = 20;

  get context(): AudioContext | undefined {
    return this.graph?.context;
  }

  start(): void {
    if (this.on) return;
    let context: AudioContext;
    try {
      context = new AudioContext();
    } catch {
      return;
    }
    context.resume().catch(() => {});
    const master = context.createGain();
    master.gain.setValueAtTime(0, context.currentTime);
    master.gain.linearRampToValueAtTime(this.vol, context.currentTime + FADE_IN_SEC);
    master.connect(context.destination);
    const noise = softNoise(context);
    const loop = context.createBufferSource();
    loop.buffer = noise;
    loop.loop = true;
    loop.start();
    const layer = (type: BiquadFilterType, frequency: number, q: number, level: number): NoiseLayer => {
      const filter = new BiquadFilterNode(context, { type, frequency, Q: q });
      const gain = new GainNode(context, { gain: level });
      loop.connect(filter).connect(gain).connect(master);
      return { filter, gain };
    };
    this.graph = {
      context,
      master,
      noise,
      wind: layer('lowpass', 420, 0.6, 0.1),
      leaves: layer('bandpass', 1900, 0.8, 0.02),
      fire: layer('lowpass', 300, 1.2, 0),
      water: layer('bandpass', 780, 1.6, 0),
    };
    this.on = true;
  }

  /** `fire` and `water` are levels from 0 to 1; `creatures` are crickets and an owl. */
  update(dt: number, fire: number, water: number, creatures: boolean): void {
    if (!this.graph) return;
    this.t += dt;
    const gust = 0.5 + 0.5 * Math.sin(0.13 * this.t) * Math.sin(0.041 * this.t + 1.7);
    this.wind = 0.25 + 0.75 * gust;

    const { context, wind, leaves, ...other } = this.graph;
    const now = context.currentTime;
    wind.gain.gain.setTargetAtTime(0.055 + 0.085 * this.wind, now, 0.6);
    wind.filter.frequency.setTargetAtTime(300 + 380 * this.wind, now, 1);
    leaves.gain.gain.setTargetAtTime(0.008 + 0.03 * this.wind, now, 0.8);
    other.fire.gain.gain.setTargetAtTime(0.14 * fire, now, 0.5);
    other.water.gain.gain.setTargetAtTime(0.05 * water, now, 0.8);

    if (fire > 0.25) this.crackle(dt, now, fire);
    if (creatures) {
      this.chirp(dt, now);
      this.hoot(dt, now);
    }
  }

  setMuted(muted: boolean): void {
    this.muted = muted;
    if (!this.graph) return;
    const { context, master } = this.graph;
    const now = context.currentTime;
    // A fade-in still under way would otherwise bring the sound back at its end.
    const present = master.gain.value;
    master.gain.cancelScheduledValues(now);
    master.gain.setValueAtTime(present, now);
    master.gain.setTargetAtTime(muted ? 0 : this.vol, now, 0.3);
  }

  /** A milestone was reached. */
  chime(): void {
    if (!this.graph || this.muted) return;
    const now = this.graph.context.currentTime;
    this.tone(784, now, 1.6, 0.1);
    this.tone(1176, now + 0.06, 2.2, 0.05);
    this.tone(392, now + 0.02, 2.6, 0.05, 'triangle');
  }

  /** The session ended. */
  swell(): void {
    if (!this.graph || this.muted) return;
    const now = this.graph.context.currentTime;
    for (const [i, frequency] of [392, 523, 659, 784, 988].entries()) this.tone(frequency, now + 0.42 * i, 3.4, 0.07);
  }

  /** With a `glide` the pitch moves to that multiple of itself. */
  tone(frequency: number, at: number, duration: number, peak: number, wave: OscillatorType = 'sine', glide = 0): void {
    if (!this.graph) return;
    const { context, master } = this.graph;
    const oscillator = new OscillatorNode(context, { type: wave, frequency });
    if (glide !== 0) {
      oscillator.frequency.setValueAtTime(frequency, at);
      oscillator.frequency.exponentialRampToValueAtTime(frequency * glide, at + duration);
    }
    const gain = context.createGain();
    this.env(gain, at, Math.min(0.03, 0.3 * duration), duration, peak);
    oscillator.connect(gain).connect(master);
    oscillator.start(at);
    oscillator.stop(at + duration + 0.1);
  }

  burst(
    frequency: number,
    q: number,
    at: number,
    duration: number,
    peak: number,
    type: BiquadFilterType = 'bandpass',
  ): void {
    if (!this.graph) return;
    const { context, master, noise } = this.graph;
    const player = new AudioBufferSourceNode(context, { buffer: noise, loop: true });
    const filter = new BiquadFilterNode(context, { type, frequency, Q: q });
    const gain = context.createGain();
    this.env(gain, at, 0.012, duration, peak);
    player.connect(filter).connect(gain).connect(master);
    player.start(at, 3 * Math.random());
    player.stop(at + duration + 0.15);
  }

  env(gain: GainNode, at: number, attack: number, decay: number, peak: number): void {
    gain.gain.setValueAtTime(SILENCE, at);
    gain.gain.exponentialRampToValueAtTime(peak, at + attack);
    gain.gain.exponentialRampToValueAtTime(SILENCE, at + attack + decay);
  }

  private crackle(dt: number, now: number, fire: number): void {
    this.nextCrackle -= dt;
    if (this.nextCrackle > 0) return;
    this.nextCrackle = 0.12 + 0.5 * Math.random();
    this.burst(1100 + 1800 * Math.random(), 2.2, now, 0.03, 0.02 * fire);
  }

  private chirp(dt: number, now: number): void {
    this.nextCricket -= dt;
    if (this.nextCricket > 0) return;
    this.nextCricket = 0.4 + 0.7 * Math.random();
    for (let i = 0; i < 3; i++) this.burst(4300 + 900 * Math.random(), 12, now + 0.035 * i, 0.02, 0.012);
  }

  private hoot(dt: number, now: number): void {
    this.nextOwl -= dt;
    if (this.nextOwl > 0) return;
    this.nextOwl = 26 + 44 * Math.random();
    this.tone(392, now, 0.5, 0.035, 'sine', 0.9);
    this.tone(370, now + 0.75, 0.6, 0.028, 'sine', 0.92);
  }
}

/** White noise with its edge taken off. */
function softNoise(context: AudioContext): AudioBuffer {
  const buffer = context.createBuffer(1, NOISE_SEC * context.sampleRate, context.sampleRate);
  const samples = buffer.getChannelData(0);
  let last = 0;
  for (let i = 0; i < samples.length; i++) {
    last = 0.72 * last + 0.28 * (2 * Math.random() - 1);
    samples[i] = 1.6 * last;
  }
  return buffer;
}
