const FREQUENCY = 880;
const PEAK = 0.16;
/** Exponential ramps cannot reach 0. */
const SILENCE = 0.0001;
const THRESHOLD_BEEP_GAP_MS = 180;
const THRESHOLD_BEEP_DURATION_MS = 110;
/** How long the sensor has to ignore the room after a beep. */
export const THRESHOLD_BEEP_SUPPRESSION_MS = 1200;

let ownContext: AudioContext | undefined;

/** Two short tones on a sound system that is already open, else on one of its own. */
export async function playThresholdBeep(openContext: AudioContext | undefined): Promise<void> {
  try {
    if (!openContext) ownContext ??= new AudioContext();
    const context = openContext ?? ownContext;
    if (!context || context.state === 'closed') return;
    if (context.state !== 'running') await context.resume();
    const first = context.currentTime + 0.01;
    playTone(context, first);
    playTone(context, first + THRESHOLD_BEEP_GAP_MS / 1000);
  } catch {
    // Without sound output there is no beep.
  }
}

export function closeBeep(): void {
  ownContext?.close().catch(() => {});
  ownContext = undefined;
}

function playTone(context: AudioContext, at: number): void {
  const end = at + THRESHOLD_BEEP_DURATION_MS / 1000;
  const oscillator = new OscillatorNode(context, { frequency: FREQUENCY });
  const gain = new GainNode(context, { gain: SILENCE });
  gain.gain.setValueAtTime(SILENCE, at);
  gain.gain.exponentialRampToValueAtTime(PEAK, at + 0.012);
  gain.gain.exponentialRampToValueAtTime(SILENCE, end);
  oscillator.connect(gain).connect(context.destination);
  oscillator.start(at);
  oscillator.stop(end + 0.02);
}
