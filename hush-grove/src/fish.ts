/**
 * Paints one animal of the tank on a canvas. `paintFish` takes a model, a moment of swimming and
 * the zoom, and hands over to one of three painters: snail, shrimp or swimmer. A swimmer is built
 * from back to front: tail and fins, body, markings, outline, head. Places are given as parts of
 * length and height around the origin, with y growing downward. The helpers share the canvas state
 * and leave colours, opacity and path changed, so their order matters; `save` and `restore` in
 * `paintFish` shield the caller from all of this but the current path.
 */
type BodyShape = 'oval' | 'slim' | 'round' | 'flat' | 'disc';
export type Tail = 'fork' | 'veil' | 'long' | 'none';
export type Pattern = 'side' | 'spot' | 'lines' | 'neon' | 'bars' | 'none';

export interface FishShape {
  /**
   * `snail` and `shrimp` have painters of their own, which read neither `body`, `tail` nor
   * `pattern`; `angel` gets taller fins. Other keys make no difference to the painting.
   */
  key: string;
  /** Length in pixels of a middling fish in the middle of the tank. */
  length: number;
  /** Height as a part of the length. */
  ratio: number;
  body: BodyShape;
  tail: Tail;
  pattern: Pattern;
}

/**
 * CSS colours, handed to the canvas as they are. `addColorStop` throws on a string that is no
 * colour, so for a swimmer `body`, `back`, `belly` and `accent` must all be valid.
 */
interface FishColours {
  body: string;
  back: string;
  belly: string;
  accent: string;
  /**
   * Used for the outline, the curved line behind the eye and the mouth.
   */
  edge: string;
}

/** An animal to be painted: its drawn length in pixels and its colours as seen through the water. */
export interface FishModel {
  species: FishShape;
  /**
   * Painting goes by this and not by `species.length`. The height follows from it: 40 pixels at a
   * ratio of 0.5 give 20.
   */
  length: number;
  /** Places the spots, 0 to 1. */
  hue: number;
  colours: FishColours;
}

/** One moment of swimming. */
export interface Stroke {
  /** Of the tail's beat, in radians; a full turn leads back to the same picture. */
  phase: number;
  /** Speed, from 0 to 1 for a fish in flight. */
  haste: number;
}

type Surface = CanvasRenderingContext2D;

/**
 * Opacity of the tail, the fins and the small fin on the side, so that what lies behind them shows
 * through.
 */
const FIN = 0.62;

/**
 * Paints an animal around the surface's origin, its nose toward the right. Short ones are a tail and a body; the
 * longer it is on the screen, where every pixel counts `zoom` times, the more of it is painted.
 */
export function paintFish(surface: Surface, model: FishModel, stroke: Stroke, zoom: number): void {
  const { species, length, colours } = model;
  const height = length * species.ratio;
  // Detail goes by the size on the screen: a length of 10 at zoom 2 counts as 20. That is enough
  // here and for `middling` in `drawSwimmer`, but not for its `fine`, which starts above 24.
  const detailed = length * zoom > 12;
  surface.save();
  if (species.key === 'snail') drawSnail(surface, length, height, colours, detailed);
  else if (species.key === 'shrimp') drawShrimp(surface, length, height, colours, stroke.phase, detailed);
  else drawSwimmer(surface, model, stroke, height, zoom);
  surface.restore();
}

function drawSnail(surface: Surface, length: number, height: number, colours: FishColours, detailed: boolean): void {
  surface.fillStyle = colours.back;
  surface.beginPath();
  surface.ellipse(-0.1 * length, 0, 0.5 * length, 0.3 * height, 0, 0, Math.PI * 2);
  surface.fill();
  if (detailed) {
    surface.strokeStyle = colours.back;
    surface.lineWidth = 0.07 * length;
    surface.beginPath();
    // Both feelers start inside the ellipse of the foot, so no gap shows between them.
    surface.moveTo(0.3 * length, -0.05 * height);
    surface.lineTo(0.52 * length, -0.34 * height);
    surface.moveTo(0.32 * length, 0);
    surface.lineTo(0.62 * length, -0.2 * height);
    surface.stroke();
  }
  surface.fillStyle = colours.body;
  surface.beginPath();
  shellSpiral(surface, length, height);
  surface.fill();
  if (!detailed) return;
  surface.strokeStyle = colours.back;
  surface.lineWidth = 0.05 * length;
  // The spiral is still the current path, so this traces the shell that was just filled. A fill
  // closes the path by itself, a stroke does not: the inner end of the spiral stays open.
  surface.stroke();
}

function shellSpiral(surface: Surface, length: number, height: number): void {
  // Not quite a full turn, during which the radius falls from 0.42 of the length to about 0.07:
  // the last step is a = 6.08, where 1 - 6.08 / 7.2 is 0.16. On an empty path the first `lineTo`
  // only sets the start, so the caller has to begin a new path.
  for (let a = 0; a <= 6.2; a += 0.16) {
    const r = 0.42 * length * (1 - a / 7.2);
    surface.lineTo(1.05 * r * Math.cos(a), -0.3 * height + 0.9 * r * Math.sin(a));
  }
}

function drawShrimp(
  surface: Surface,
  length: number,
  height: number,
  colours: FishColours,
  phase: number,
  detailed: boolean,
): void {
  // Rocks twice for each turn of the phase. Here and at the legs the phase may only be multiplied
  // by whole numbers, or the picture would jump when a turn is complete.
  surface.rotate(0.07 * Math.sin(2 * phase));
  surface.lineCap = 'round';
  surface.lineWidth = 0.5 * height;
  surface.strokeStyle = colours.body;
  surface.beginPath();
  surface.moveTo(-0.4 * length, 0.1 * height);
  // The whole body is one thick line with round ends. A curve goes only half way toward its
  // control point, so the middle of the back lies at about -0.21 of the height, not at -0.5.
  surface.quadraticCurveTo(0, -0.5 * height, 0.4 * length, 0.05 * height);
  surface.stroke();
  if (!detailed) return;
  surface.lineWidth = 0.05 * length;
  surface.strokeStyle = colours.belly;
  surface.beginPath();
  surface.moveTo(0.4 * length, 0);
  surface.lineTo(0.85 * length, -0.3 * height);
  surface.moveTo(0.4 * length, 0);
  surface.lineTo(0.8 * length, 0.2 * height);
  surface.stroke();
  surface.strokeStyle = colours.back;
  surface.beginPath();
  for (let leg = -2; leg <= 2; leg++) {
    const x = 0.13 * leg * length;
    surface.moveTo(x, 0);
    // Adding `leg` puts each foot one radian ahead of its neighbour, so the legs ripple instead of
    // swinging together. Their upper ends stay put.
    surface.lineTo(x + 0.05 * length * Math.sin(3 * phase + leg), 0.52 * height);
  }
  surface.stroke();
  disc(surface, 0.36 * length, -0.12 * height, 0.055 * length, '#0b1016', 1);
}

function drawSwimmer(surface: Surface, model: FishModel, stroke: Stroke, height: number, zoom: number): void {
  const { species, length, colours } = model;
  const middling = length * zoom > 13;
  const fine = length * zoom > 24;
  const { phase, haste } = stroke;
  // The swing reaches 0.3 at rest and 0.8 in full flight.
  const wag = Math.sin(phase) * (0.3 + 0.5 * haste);
  // The body lags 0.9 radians behind the tail. It sways by up to 0.064 of the height at rest and
  // 0.16 at full haste.
  const bend = Math.sin(phase - 0.9) * 0.16 * height * (0.4 + 0.6 * haste);

  surface.fillStyle = tailShading(surface, colours, length);
  // Tail and fins come before the body, which then covers them where they overlap. The tail is
  // filled with the shading set just above.
  drawTail(surface, species.tail, colours, length, height, wag, bend, fine);
  if (middling) drawFins(surface, species.key === 'angel', colours, length, height, fine);

  // `drawFins` leaves its own opacity behind, which would make the body see-through.
  surface.globalAlpha = 1;
  surface.fillStyle = bodyShading(surface, colours, height);
  surface.beginPath();
  bodyPath(surface, length, height, species.body, bend);
  surface.fill();
  if (!middling) return;

  drawPattern(surface, model, height, bend);
  if (fine) drawSheen(surface, length, height, bend);

  surface.globalAlpha = 0.34;
  surface.strokeStyle = colours.edge;
  surface.lineWidth = Math.max(0.6, 0.016 * length);
  // The markings have replaced the current path, so the outline has to be laid once more.
  surface.beginPath();
  bodyPath(surface, length, height, species.body, bend);
  surface.stroke();
  // The line colour set for the outline is still in force, and `drawHead` relies on it.
  drawHead(surface, colours, length, height, phase, fine);
}

function bodyShading(surface: Surface, colours: FishColours, height: number): CanvasGradient {
  const shading = surface.createLinearGradient(0, -0.55 * height, 0, 0.55 * height);
  shading.addColorStop(0, colours.back);
  // 0.42 of the way from -0.55 to 0.55 is -0.088, so the plain body colour sits just above the
  // middle.
  shading.addColorStop(0.42, colours.body);
  shading.addColorStop(1, colours.belly);
  return shading;
}

/** Tails are darkest at the root and let the light through at their tips. */
function tailShading(surface: Surface, colours: FishColours, length: number): CanvasGradient {
  // A gradient follows the transform in force when it is used, so 0 is the tail's root once
  // `drawTail` has moved there. A fork ends at -0.34 of the length, about half way along, where
  // only a quarter of the accent is mixed in; a veil reaches the full accent.
  const shading = surface.createLinearGradient(0, 0, -0.66 * length, 0);
  shading.addColorStop(0, colours.body);
  shading.addColorStop(0.35, colours.back);
  shading.addColorStop(1, colours.accent);
  return shading;
}

function drawTail(
  surface: Surface,
  tail: Tail,
  colours: FishColours,
  length: number,
  height: number,
  wag: number,
  bend: number,
  fine: boolean,
): void {
  // This also narrows the type: `TAIL_RAYS` has no entry for `none`.
  if (tail === 'none') return;
  surface.save();
  // The point around which the tail turns, near the rear end of the body and swaying along with
  // it. The turn stays within 0.4 radians, since `wag` stays within 0.8.
  surface.translate(-0.42 * length, 0.6 * bend);
  surface.rotate(0.5 * wag);
  surface.globalAlpha = FIN;
  surface.beginPath();
  if (tail === 'veil') {
    surface.moveTo(0, -0.16 * height);
    surface.lineTo(0, 0.16 * height);
    // On top of the turn, `wag` pushes the outer points by fixed amounts that do not grow with the
    // fish: at 0.8 the far end moves by another 6.4. The amounts differ from point to point, which
    // makes the veil change its shape as it swings.
    surface.quadraticCurveTo(-0.5 * length, 0.7 * height + 6 * wag, -0.72 * length, 0.1 * height + 8 * wag);
    surface.quadraticCurveTo(-0.5 * length, -0.6 * height + 4 * wag, 0, -0.16 * height);
  } else if (tail === 'long') {
    surface.moveTo(0, -0.12 * height);
    surface.lineTo(0, 0.12 * height);
    surface.lineTo(-0.5 * length, 0.4 * height + 5 * wag);
    surface.lineTo(-0.62 * length, -0.3 * height + 5 * wag);
  } else {
    surface.moveTo(0, 0);
    surface.lineTo(-0.34 * length, -0.55 * height + 4 * wag);
    surface.lineTo(-0.2 * length, 0);
    surface.lineTo(-0.34 * length, 0.55 * height + 4 * wag);
  }
  surface.fill();
  if (fine) {
    const { reach, spread } = TAIL_RAYS[tail];
    surface.globalAlpha = 0.34;
    surface.strokeStyle = colours.belly;
    surface.lineWidth = 0.8;
    surface.beginPath();
    for (let k = -1; k <= 1; k++) {
      surface.moveTo(-0.04 * length, 0.06 * height * k);
      // The notch of a fork lies at 0.2 of the length, so its middle ray stops at 0.18. The outer
      // rays go to 0.3, short of the tips at 0.34.
      surface.lineTo(-(k === 0 && tail === 'fork' ? 0.18 : reach) * length, spread * height * k + 4 * wag);
    }
    surface.stroke();
  }
  surface.restore();
}

/** How far the three rays of a tail go, and how far apart: they end within it. */
const TAIL_RAYS = {
  fork: { reach: 0.3, spread: 0.42 },
  veil: { reach: 0.6, spread: 0.26 },
  long: { reach: 0.52, spread: 0.28 },
};

function drawFins(
  surface: Surface,
  tall: boolean,
  colours: FishColours,
  length: number,
  height: number,
  fine: boolean,
): void {
  // Heights of control points, which the curves approach only half way: with 0.95 the back fin
  // peaks near 0.67 of the height, with 1.5 near 0.945.
  const back = (tall ? 1.5 : 0.95) * height;
  const belly = (tall ? 1.4 : 0.85) * height;
  surface.globalAlpha = FIN;
  surface.fillStyle = colours.back;
  surface.beginPath();
  surface.moveTo(0.1 * length, -0.42 * height);
  surface.quadraticCurveTo(-0.05 * length, -back, -0.2 * length, -0.36 * height);
  surface.closePath();
  surface.moveTo(0.02 * length, 0.4 * height);
  surface.quadraticCurveTo(-0.1 * length, belly, -0.24 * length, 0.34 * height);
  surface.closePath();
  surface.fill();
  if (!fine) return;
  surface.globalAlpha = 0.26;
  surface.strokeStyle = colours.belly;
  surface.lineWidth = 0.7;
  surface.beginPath();
  for (const t of FIN_RAYS) {
    // Each ray ends on the fin's own curve.
    const x = (1 - t) * (1 - t) * 0.1 - 2 * t * (1 - t) * 0.05 - t * t * 0.2;
    // The weights and numbers are those of the back fin's curve above, so the two must change
    // together. For a fin that is not tall, t = 0.5 gives x = -0.05 and y = 0.105 + 0.475 + 0.09 =
    // 0.67 of the height. Here y counts upward; it is negated when drawn.
    const y = (1 - t) * (1 - t) * 0.42 * height + 2 * t * (1 - t) * back + t * t * 0.36 * height;
    surface.moveTo((0.08 - 0.26 * t) * length, -0.4 * height);
    surface.lineTo(x * length, -y);
  }
  surface.stroke();
}

/**
 * Places along the curve of the back fin, from 0 at its front end to 1 at its rear. Near either
 * end the fin is too low for a ray.
 */
const FIN_RAYS = [0.3, 0.5, 0.7];

/** Every marking keeps within the body by its own shape: clipping a whole tank of fish would cost too much. */
function drawPattern(surface: Surface, model: FishModel, height: number, bend: number): void {
  const { colours } = model;
  const L = model.length;
  const H = height;
  // Stripes follow the sway only in part, since just the rear end of the body moves by the full
  // `bend`.
  const wave = 0.3 * bend;
  surface.fillStyle = colours.accent;
  switch (model.species.pattern) {
    case 'side':
      surface.globalAlpha = 0.75;
      surface.beginPath();
      stripe(surface, -0.4 * L, 0.46 * L, -0.03 * H + wave, 0.11 * H);
      surface.fill();
      break;
    case 'neon':
      surface.globalAlpha = 0.7;
      surface.fillStyle = 'rgb(232,58,52)';
      surface.beginPath();
      // The fill closes this patch with a straight edge at the height of `wave`. The stripe
      // painted after it has its lower edge, at its middle, just above that: -0.08 + 0.07 is -0.01
      // of the height.
      surface.moveTo(-0.42 * L, wave);
      surface.quadraticCurveTo(-0.34 * L, 0.2 * H, -0.14 * L, 0.33 * H);
      surface.quadraticCurveTo(-0.02 * L, 0.37 * H, 0.08 * L, 0.36 * H);
      surface.quadraticCurveTo(0, 0.16 * H, 0.06 * L, wave);
      surface.fill();
      surface.globalAlpha = 0.9;
      surface.fillStyle = colours.accent;
      surface.beginPath();
      stripe(surface, -0.36 * L, 0.44 * L, -0.08 * H + wave, 0.14 * H);
      surface.fill();
      break;
    case 'lines':
      surface.globalAlpha = 0.5;
      surface.beginPath();
      // The outer stripes are shorter because the body is lower toward its ends.
      stripe(surface, -0.26 * L, 0.26 * L, -0.22 * H + wave, 0.09 * H);
      stripe(surface, -0.42 * L, 0.46 * L, 0.02 * H + wave, 0.09 * H);
      stripe(surface, -0.26 * L, 0.26 * L, 0.25 * H + wave, 0.09 * H);
      surface.fill();
      break;
    case 'bars':
      surface.globalAlpha = 0.5;
      surface.strokeStyle = colours.back;
      // Round ends would carry the bars beyond the heights in `BARS` by half the line's width.
      // Those heights are fixed numbers, so they have to follow if the outline in `bodyPath`
      // changes.
      surface.lineCap = 'butt';
      surface.lineWidth = 0.07 * L;
      surface.beginPath();
      for (const [x, half] of BARS) {
        // They lean, the upper end toward the head.
        surface.moveTo(x * L + 0.12 * half * H, -half * H);
        surface.lineTo(x * L - 0.12 * half * H, half * H);
      }
      surface.stroke();
      break;
    case 'spot':
      surface.globalAlpha = 0.45;
      surface.fillStyle = colours.back;
      surface.beginPath();
      for (let j = 0; j < 4; j++) {
        // `hue` turns the whole ring of spots, almost once around between 0 and 1, so that fish of
        // one species differ. The spots stand 1.7 radians apart: a hue of 0.5 puts them at 3.14,
        // 4.84, 6.54 and 8.24.
        const a = 6.28 * model.hue + 1.7 * j;
        const x = 0.22 * L * Math.cos(a);
        const y = 0.27 * H * Math.sin(a);
        // Moves to where the ellipse starts. Without this a line would join each spot to the one
        // before, and the fill would take in the space between.
        surface.moveTo(x + 0.06 * L, y);
        surface.ellipse(x, y, 0.06 * L, 0.05 * L, 0, 0, Math.PI * 2);
      }
      surface.fill();
      break;
    case 'none':
  }
}

/** Where the four bars of a tall fish stand, and how far up and down the body goes there. */
const BARS: readonly (readonly [x: number, half: number])[] = [
  [0.28, 0.25],
  [0.08, 0.43],
  [-0.12, 0.39],
  [-0.3, 0.17],
];

/** A stripe along the body, thickest in the middle. */
function stripe(surface: Surface, from: number, to: number, y: number, thick: number): void {
  const middle = (from + to) / 2;
  surface.moveTo(from, y);
  // The curve rises by half of `thick` and the one below sinks by the other half, so `thick` is
  // the full width at the middle. Beginning and filling the path is left to the caller, which lets
  // several stripes share one fill.
  surface.quadraticCurveTo(middle, y - thick, to, y);
  surface.quadraticCurveTo(middle, y + thick, from, y);
}

function drawSheen(surface: Surface, length: number, height: number, bend: number): void {
  surface.fillStyle = '#fff';
  surface.globalAlpha = 0.11;
  surface.beginPath();
  surface.ellipse(0.05 * length, -0.28 * height + 0.4 * bend, 0.2 * length, 0.08 * height, 0.06, 0, Math.PI * 2);
  surface.fill();
  surface.globalAlpha = 0.09;
  surface.beginPath();
  surface.ellipse(-0.05 * length, 0.32 * height, 0.18 * length, 0.07 * height, 0.08, 0, Math.PI * 2);
  surface.fill();
}

function drawHead(
  surface: Surface,
  colours: FishColours,
  length: number,
  height: number,
  phase: number,
  fine: boolean,
): void {
  surface.globalAlpha = 0.2;
  surface.beginPath();
  surface.moveTo(0.26 * length, -0.24 * height);
  surface.quadraticCurveTo(0.19 * length, -0.02 * height, 0.24 * length, 0.14 * height);
  surface.stroke();

  const turn = 0.5 + 0.3 * Math.sin(2 * phase);
  surface.globalAlpha = FIN;
  surface.fillStyle = colours.belly;
  surface.beginPath();
  // The centre lies 0.09 of the length away from a fixed point on the body, measured along the
  // fin's long axis, which `turn` tilts. This makes the fin swing around a point near its upper
  // end and not around its middle.
  surface.ellipse(
    0.14 * length - 0.09 * length * Math.sin(turn),
    0.18 * height + 0.09 * length * Math.cos(turn),
    0.05 * length,
    0.13 * length,
    turn,
    0,
    Math.PI * 2,
  );
  surface.fill();

  const x = 0.33 * length;
  const y = -0.14 * height;
  // Up to a length of 25 the eye keeps a radius of 0.9, so that it does not vanish on small fish.
  const eye = Math.max(0.9, 0.036 * length);
  // Painted before the dark disc, which leaves a pale rim of it, 0.4 of the eye's radius wide.
  if (fine) disc(surface, x, y, 1.4 * eye, colours.belly, 0.5);
  disc(surface, x, y, eye, '#0b1016', 1);
  if (!fine) return;
  // The glint sits 0.51 of the eye's radius off its centre and has a radius of 0.32, so it stays
  // within the dark disc.
  disc(surface, x + 0.36 * eye, y - 0.36 * eye, 0.32 * eye, '#fff', 0.75);
  // `disc` has changed the opacity but no line style, so the mouth still takes the outline's
  // colour.
  surface.globalAlpha = 0.3;
  surface.lineWidth = Math.max(0.5, 0.011 * length);
  surface.beginPath();
  surface.moveTo(0.47 * length, 0.06 * height);
  surface.lineTo(0.43 * length, 0.11 * height);
  surface.stroke();
}

/**
 * Leaves its opacity and fill colour set; whoever paints next has to choose their own.
 */
function disc(surface: Surface, x: number, y: number, r: number, colour: string, alpha: number): void {
  surface.globalAlpha = alpha;
  surface.fillStyle = colour;
  surface.beginPath();
  surface.arc(x, y, r, 0, Math.PI * 2);
  surface.fill();
}

/** Lays a body's closed outline into the current path; `bend` is the body's wave in pixels, felt at the tail. */
export function bodyPath(surface: Surface, length: number, height: number, shape: BodyShape, bend: number): void {
  const L = length;
  const H = height;
  switch (shape) {
    case 'oval':
      // Each outline runs from the nose along the back to the rear end and returns along the
      // belly. `bend` enters only at the rear, so the front half keeps still.
      surface.moveTo(0.5 * L, 0);
      surface.quadraticCurveTo(0.2 * L, -0.52 * H, -0.16 * L, -0.42 * H);
      surface.quadraticCurveTo(-0.4 * L, -0.2 * H, -0.42 * L, bend);
      surface.quadraticCurveTo(-0.4 * L, 0.2 * H, -0.16 * L, 0.42 * H);
      surface.quadraticCurveTo(0.2 * L, 0.52 * H, 0.5 * L, 0);
      break;
    case 'slim':
      surface.moveTo(0.52 * L, 0);
      surface.quadraticCurveTo(0.2 * L, -0.46 * H, -0.14 * L, -0.36 * H);
      surface.quadraticCurveTo(-0.36 * L, -0.2 * H, -0.44 * L, bend);
      surface.quadraticCurveTo(-0.36 * L, 0.2 * H, -0.14 * L, 0.36 * H);
      surface.quadraticCurveTo(0.2 * L, 0.46 * H, 0.52 * L, 0);
      break;
    case 'round':
      surface.moveTo(0.46 * L, -0.04 * H);
      surface.quadraticCurveTo(0.2 * L, -0.56 * H, -0.1 * L, -0.44 * H);
      surface.quadraticCurveTo(-0.36 * L, -0.24 * H, -0.42 * L, bend);
      surface.quadraticCurveTo(-0.34 * L, 0.34 * H, -0.04 * L, 0.52 * H);
      surface.quadraticCurveTo(0.26 * L, 0.56 * H, 0.46 * L, -0.04 * H);
      break;
    case 'flat':
      surface.moveTo(0.48 * L, 0.1 * H);
      surface.quadraticCurveTo(0.18 * L, -0.5 * H, -0.12 * L, -0.36 * H);
      surface.quadraticCurveTo(-0.34 * L, -0.22 * H, -0.42 * L, bend);
      surface.quadraticCurveTo(-0.3 * L, 0.24 * H, -0.1 * L, 0.3 * H);
      // A straight belly, in contrast to the arched back.
      surface.lineTo(0.34 * L, 0.26 * H);
      surface.quadraticCurveTo(0.46 * L, 0.22 * H, 0.48 * L, 0.1 * H);
      break;
    case 'disc':
      surface.moveTo(0.5 * L, 0.04 * H);
      surface.quadraticCurveTo(0.26 * L, -0.3 * H, 0.02 * L, -0.5 * H);
      surface.quadraticCurveTo(-0.16 * L, -0.36 * H, -0.34 * L, -0.12 * H);
      // In this shape `bend` moves a control point and not a point of the outline, so the rear
      // edge sways by only half of it.
      surface.quadraticCurveTo(-0.42 * L, bend, -0.34 * L, 0.14 * H);
      surface.quadraticCurveTo(-0.14 * L, 0.38 * H, 0.04 * L, 0.5 * H);
      surface.quadraticCurveTo(0.28 * L, 0.3 * H, 0.5 * L, 0.04 * H);
      break;
  }
  // The last curve already ends at the nose. Closing joins the two ends there, so that a stroke
  // gets a proper corner.
  surface.closePath();
}
