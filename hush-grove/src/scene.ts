export type SceneKey = 'forest' | 'aquarium';

/** The one record that the driver refills before every frame. Scenes read it and never keep it. */
export interface SceneFrame {
  /** View size in logical pixels. */
  vw: number;
  vh: number;
  /** Device pixels per logical pixel, at most 2. */
  dpr: number;
  /** Animation clock in seconds; runs in every phase. */
  time: number;
  /** Quiet seconds divided by the run's length, 0 to 1. */
  growth: number;
  /** How disturbed the room is, 0 to 1; dies away by itself. */
  gust: number;
  /** 0 to 1, rising while the room is warned or growth is paused. */
  warnGlow: number;
  /** Elapsed run time divided by the run's length, 0 to 1. */
  progress: number;
  /** Wind level of the ambient sound, 0.55 without it. */
  wind: number;
}

/** Holds while growth is below `limit`; the last limit of a scene lies above any growth. */
type SceneStage = readonly [limit: number, label: string];

/**
 * What the session driver knows of a scene. The driver never looks inside a scene, and a scene never calls the
 * driver, the sound or the sensor.
 */
export interface Scene {
  readonly name: SceneKey;
  /** Six stages, limits rising. */
  readonly stages: readonly SceneStage[];
  /** Eight texts, one for each milestone. */
  readonly toasts: readonly string[];
  readonly alertWarn: string;
  alertPause(secondsLeft: number): string;
  endTitle(growth: number): string;
  grownNote(growth: number): string;
  /** Called once for each index 0 to 7, in order; several may come in one frame. */
  milestone(index: number): void;
  /** Advances the animation by `dt` seconds (at most 0.05). */
  update(dt: number, frame: SceneFrame): void;
  /** Paints the whole view and sets its own transform. */
  render(surface: CanvasRenderingContext2D, frame: SceneFrame): void;
}

/** A scene built twice from the same seed is the same scene; without one it is always new. */
export type SceneFactory = (seed?: number) => Scene;
