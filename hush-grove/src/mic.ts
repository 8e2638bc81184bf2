export type MicPermission = 'unknown' | 'granted' | 'denied' | 'prompt';
export type MicFailure = 'permission' | 'missing' | 'busy' | 'unsupported' | 'unknown';

const WINDOW_SAMPLES = 1024;
/** Below this the input sends zeros (a mute button, a noise gate), which says nothing about the room. */
const DIGITAL_SILENCE_DB = -100;
const RESUME_LIMIT_MS = 3000;
const REOPEN_EVERY_MS = 5000;
export const CALIBRATION_MS = 8000;
/** Fewer say nothing about a room. */
const LEAST_SAMPLES = 9;

const FAILURES: Record<string, [reason: MicFailure, message: string]> = {
  NotAllowedError: ['permission', '没有获得麦克风权限'],
  SecurityError: ['permission', '没有获得麦克风权限'],
  NotFoundError: ['missing', '没有找到可用的麦克风'],
  OverconstrainedError: ['missing', '没有找到可用的麦克风'],
  NotReadableError: ['busy', '麦克风正在被其他程序使用'],
  AbortError: ['busy', '麦克风正在被其他程序使用'],
  NotSupportedError: ['unsupported', '当前环境不支持麦克风采集'],
  TypeError: ['unsupported', '当前环境不支持麦克风采集'],
};

/** The classroom's loudness against its own noise floor. Nothing is kept, played back or sent. */
export class NoiseSensor {
  ready = false;
  permission: MicPermission = 'unknown';
  failureReason: MicFailure = 'unknown';
  error = '';
  /** Smoothed loudness in dB relative to full scale. */
  db = -100;
  floor = -55;
  /** Decibels above the floor that count as too loud. */
  margin = 10;
  /** Extra allowance for a room whose calibration was uneven. */
  slack = 0;
  /** 0 to 1, for display only. */
  level = 0;
  over = false;
  calibrating = false;
  samples: number[] = [];
  suppressedUntil = 0;
  context: AudioContext | undefined;
  /** The microphone's name. Another one hears the same room louder or more softly. */
  device = '';

  private reopenAt = 0;
  private calibratedAt = 0;
  private ended = false;
  private stream: MediaStream | undefined;
  private analyser: AnalyserNode | undefined;
  private readonly window = new Float32Array(WINDOW_SAMPLES);

  get threshold(): number {
    return this.floor + this.margin;
  }

  /** Unplugged, withdrawn or muted by the system: the input then reads as perfect silence. */
  get lost(): boolean {
    return this.fallenOut || Boolean(this.track?.muted) || this.context?.state !== 'running';
  }

  /** Does not come back by itself. */
  private get fallenOut(): boolean {
    return !this.ready || this.track?.readyState !== 'live';
  }

  private get track(): MediaStreamTrack | undefined {
    return this.stream?.getAudioTracks()[0];
  }

  async checkPermission(): Promise<MicPermission> {
    try {
      this.permission = (await navigator.permissions.query({ name: 'microphone' })).state;
    } catch {
      // Browsers without this query keep what the last start told.
    }
    return this.permission;
  }

  async start(): Promise<boolean> {
    if (!navigator.mediaDevices?.getUserMedia) return this.fail('unsupported', '这个浏览器不支持麦克风采集');
    const permission = this.permission === 'unknown' ? await this.checkPermission() : this.permission;
    if (permission === 'denied') {
      return this.fail('permission', '浏览器已拒绝麦克风权限，请在地址栏或浏览器设置中改为允许');
    }
    try {
      this.stream = await navigator.mediaDevices.getUserMedia({
        audio: { echoCancellation: true, noiseSuppression: false, autoGainControl: false },
      });
      await this.analyse(this.stream);
    } catch (error) {
      this.close();
      const name = (error as Error | undefined)?.name;
      const [reason, message] = FAILURES[name ?? ''] ?? ['unknown', `麦克风打开失败（${name || '未知原因'}）`];
      if (reason === 'permission') this.permission = 'denied';
      return this.fail(reason, message);
    }
    this.ready = true;
    this.permission = 'granted';
    this.failureReason = 'unknown';
    this.error = '';
    this.device = this.track?.label ?? '';
    return true;
  }

  /** Called in every frame of a session. Gives whether the room is heard, and opens a microphone that fell out. */
  keepHearing(): boolean {
    const now = performance.now();
    if (now >= this.calibratedAt && this.samples.length >= LEAST_SAMPLES) this.finishCalibration();
    if (this.fallenOut && now >= this.reopenAt) this.reopen();
    return !this.lost && !this.calibrating;
  }

  /** For good: a microphone that is just being opened is closed again. */
  stop(): void {
    this.ended = true;
    this.close();
  }

  private async reopen(): Promise<void> {
    const { device } = this;
    this.reopenAt = Number.POSITIVE_INFINITY;
    this.close();
    const opened = await this.start();
    this.reopenAt = performance.now() + REOPEN_EVERY_MS;
    if (this.ended) this.close();
    else if (opened && this.device !== device) this.beginCalibration();
  }

  private close(): void {
    for (const track of this.stream?.getTracks() ?? []) track.stop();
    this.stream = undefined;
    if (this.context && this.context.state !== 'closed') this.context.close().catch(() => {});
    this.ready = false;
  }

  suppressFor(milliseconds: number): void {
    this.suppressedUntil = Math.max(this.suppressedUntil, performance.now() + milliseconds);
  }

  beginCalibration(): void {
    this.calibrating = true;
    this.calibratedAt = performance.now() + CALIBRATION_MS;
    this.samples = [];
  }

  finishCalibration(): void {
    const sorted = this.samples.sort((a, b) => a - b);
    const quantile = (p: number) => sorted[Math.min(sorted.length - 1, Math.floor(sorted.length * p))] ?? this.floor;
    this.slack = 0;
    if (sorted.length >= LEAST_SAMPLES) {
      const median = quantile(0.5);
      this.floor = median;
      this.slack = Math.min(6, 0.6 * Math.max(0, quantile(0.9) - median));
    }
    this.calibrating = false;
    this.samples = [];
  }

  /** Takes one reading; `dt` is the frame time in seconds. */
  update(dt: number): void {
    if (!this.ready || !this.analyser) return;
    if (this.lost || performance.now() < this.suppressedUntil) {
      this.over = false;
      this.level = 0;
      return;
    }
    const reading = this.read(this.analyser);
    const silent = reading < DIGITAL_SILENCE_DB;
    this.db += (reading - this.db) * Math.min(1, (reading > this.db ? 20 : 5) * dt);
    if (this.calibrating) {
      if (!silent) this.samples.push(this.db);
      this.level = 0.2;
      this.over = false;
      return;
    }
    // The floor only ever falls, so a room that grows louder never loosens its own standard.
    if (!silent && this.db < this.floor) this.floor += (this.db - this.floor) * Math.min(1, 0.15 * dt);
    this.over = this.db > this.threshold + this.slack;
    this.level = Math.min(1, Math.max(0, (this.db - this.floor) / (this.margin + 14)));
  }

  private async analyse(stream: MediaStream): Promise<void> {
    const context = new globalThis.AudioContext();
    this.context = context;
    const analyser = context.createAnalyser();
    analyser.fftSize = WINDOW_SAMPLES;
    context.createMediaStreamSource(stream).connect(analyser);
    this.analyser = analyser;
    if (context.state !== 'running') {
      const limit = new Promise((resolve) => setTimeout(resolve, RESUME_LIMIT_MS));
      await Promise.race([context.resume(), limit]);
      // A context that never runs would read as silence for the whole session.
      if ((context.state as AudioContextState) !== 'running') throw new DOMException('', 'InvalidStateError');
    }
    context.onstatechange = () => {
      if (context.state === 'suspended') context.resume().catch(() => {});
    };
  }

  private read(analyser: AnalyserNode): number {
    analyser.getFloatTimeDomainData(this.window);
    let sum = 0;
    for (const sample of this.window) sum += sample * sample;
    return 20 * Math.log10(Math.max(Math.sqrt(sum / WINDOW_SAMPLES), 1e-7));
  }

  private fail(reason: MicFailure, message: string): false {
    this.ready = false;
    this.failureReason = reason;
    this.error = message;
    return false;
  }
}
