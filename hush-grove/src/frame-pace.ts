/** Longer between two frames and the movement looks torn. */
const SLOW_MS = 33;
const PATIENCE_MS = 2000;
/** A hidden page draws no frames; that says nothing about the machine. */
const HIDDEN_MS = 1000;

/** Finds out whether this machine keeps up with the scene. */
export class FramePace {
  #average = 0;
  #slowFor = 0;

  /** Takes the time since the last frame; true once frames have been slow for two seconds. */
  isTooSlow(gapMs: number): boolean {
    if (gapMs > HIDDEN_MS) return false;
    this.#average += (gapMs - this.#average) * 0.1;
    this.#slowFor = this.#average > SLOW_MS ? this.#slowFor + gapMs : 0;
    return this.#slowFor > PATIENCE_MS;
  }
}
