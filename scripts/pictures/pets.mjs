// The students' pets, drawn as 芽宝 is: round, outlined, with two dots for eyes. Each of them grows up in three forms.

const INK = '#173b2b';
const CREAM = '#fff6dc';
const BLUSH = '#f0a184';
const LEAF = '#19ad69';
const DARK_LEAF = '#0f6b43';
const GOLD = '#f7c95c';

/**
 * The keys must match those of KINDS. `dark` is the second colour of a kind and not always a
 * darker fur: the penguin has it on beak and feet, the rabbit inside its ears.
 */
const COLORS = {
  'orange-cat': { fur: '#f9b768', light: CREAM, dark: '#e58f3a' },
  shiba: { fur: '#eba75f', light: '#fffaf0', dark: '#c97f37' },
  'lop-rabbit': { fur: '#fbf0e8', light: '#ffffff', dark: '#f4bdb4' },
  hamster: { fur: '#f4c78f', light: '#fffaf0', dark: '#d9995a' },
  fox: { fur: '#f1904f', light: '#fffaf0', dark: '#5b3b2d' },
  panda: { fur: '#ffffff', light: '#ffffff', dark: '#3b4a44' },
  penguin: { fur: '#5f83ab', light: '#ffffff', dark: '#f4a63f' },
  unicorn: { fur: '#fdf8ff', light: '#ffffff', dark: '#c7a6ea' },
  turtle: { fur: '#b4df97', light: '#f6f8d6', dark: '#5fa365' },
  owl: { fur: '#bd8f68', light: '#fbeed5', dark: '#8d6546' },
};

/** In a square of 200. The youngest are all head. */
const FORMS = {
  baby: { head: { x: 100, y: 116, rx: 60, ry: 53 }, feet: { x: 24, y: 170 }, face: 1.1 },
  growing: {
    head: { x: 100, y: 88, rx: 54, ry: 46 },
    body: { x: 100, y: 146, rx: 38, ry: 36 },
    feet: { x: 21, y: 181 },
    face: 1,
  },
  evolved: {
    head: { x: 100, y: 92, rx: 47, ry: 41 },
    body: { x: 100, y: 146, rx: 36, ry: 36 },
    feet: { x: 20, y: 181 },
    face: 0.9,
  },
};

/**
 * Without a stroke in `more`, a shape inherits the ink outline, 5 wide, from the group that
 * drawPet puts round everything.
 */
const path = (d, fill, more = '') => `<path d="${d}" fill="${fill}" ${more}/>`;
/**
 * Without `ry` it is a circle.
 */
const oval = ({ x, y, rx, ry = rx }, fill, more = '') =>
  `<ellipse cx="${x}" cy="${y}" rx="${rx}" ry="${ry}" fill="${fill}" ${more}/>`;
const line = (d, width = 5, color = INK) => `<path d="${d}" fill="none" stroke="${color}" stroke-width="${width}"/>`;
/**
 * Switches the inherited outline off.
 */
const plain = 'stroke="none"';
/** A tail, a wing or a scarf: a thick line with an outline. */
const tube = (d, width, color) => line(d, width + 10) + line(d, width, color);
/**
 * SVG applies these from right to left: the content is scaled, then turned, then moved. It should
 * therefore be drawn around 0 0, the point that ends up at x y. Its outline is scaled along with
 * it.
 */
const at = (x, y, content, scale = 1, turn = 0) =>
  `<g transform="translate(${x} ${y}) rotate(${turn}) scale(${scale})">${content}</g>`;
/** Draws what stands on the right a second time, mirrored, on the left. */
const twice = (right) => `${right}<g transform="matrix(-1 0 0 1 200 0)">${right}</g>`;

/**
 * Counts on over all pets and is not reset, because many drawings end up in one sheet, where a
 * repeated id would clip a pet with the shape of another.
 */
let clips = 0;
/**
 * Shows only the part of `content` that lies within `outline`, of which just the geometry counts,
 * not its colour. Shapes inside have no outline unless they name a stroke themselves, as `line`
 * does.
 */
function inside(outline, content) {
  clips += 1;
  return `<clipPath id="c${clips}">${outline}</clipPath><g clip-path="url(#c${clips})" ${plain}>${content}</g>`;
}

/**
 * The stalk is at 0 0 and the tip at 0 -42, so a leaf turns and grows about its stalk.
 */
const leafShape = 'M0 0C-15 -9 -17 -27 0 -42C17 -27 15 -9 0 0z';
/**
 * The outline is divided by the scale that `at` will multiply it with, so leaves of different
 * sizes keep a line of 5: at scale 0.5 it is set to 10.
 */
const leaf = (x, y, scale, turn, color = LEAF) =>
  at(x, y, path(leafShape, color, `stroke-width="${5 / scale}"`), scale, turn);
const star = (x, y, size) =>
  at(x, y, path('M0 -10Q1.6 -1.6 10 0Q1.6 1.6 0 10Q-1.6 1.6 -10 0Q-1.6 -1.6 0 -10z', GOLD, plain), size);

/** Points on the head: -1 to 1 across and down. */
const on =
  ({ x, y, rx, ry }) =>
  (across, down) =>
    `${(x + across * rx).toFixed(1)} ${(y + down * ry).toFixed(1)}`;

/**
 * `tip` is the height of the ears in half head heights above the middle: on the baby's head, 1.32
 * puts it at 116 - 1.32 × 53, about 46. The option `dark` is a switch and is renamed, because the
 * colour `dark` is needed as well. A dark tip takes the place of the lining.
 */
function pointedEars(head, { fur, dark }, { tip = 1.32, inner = '#f7c1ad', dark: darkTip = false } = {}) {
  const p = on(head);
  const ear = `M${p(0.22, -0.9)}Q${p(0.62, -1.22)} ${p(0.82, -tip)}Q${p(1.02, -0.9)} ${p(0.96, -0.2)}z`;
  const shade = darkTip
    ? inside(
        `<path d="${ear}"/>`,
        oval({ x: head.x + 0.84 * head.rx, y: head.y - tip * head.ry, rx: 20, ry: 19 }, dark),
      )
    : '';
  const lining = path(
    `M${p(0.5, -0.86)}Q${p(0.7, -1)} ${p(0.79, -tip + 0.22)}Q${p(0.88, -0.8)} ${p(0.86, -0.42)}z`,
    inner,
    plain,
  );
  // The outline is drawn again at the end, since the dark tip covers the inner half of the first
  // one.
  return twice(path(ear, fur) + (darkTip ? shade : lining) + path(ear, 'none'));
}

/**
 * `size` is a share of half the head's width. With null for `inner`, the ear stays in one colour.
 */
const roundEars = (head, color, inner, size = 0.3) => {
  const ear = { x: head.x + 0.7 * head.rx, y: head.y - 0.8 * head.ry, rx: size * head.rx };
  return twice(oval(ear, color) + (inner ? oval({ ...ear, y: ear.y + 1, rx: ear.rx * 0.5 }, inner, plain) : ''));
};

/** What makes each kind: what stands behind the head, what is painted on it, its face, its tail. */
const KINDS = {
  'orange-cat': {
    behind: (head, c) => pointedEars(head, c),
    // Some stripes start just beyond the rim, such as the one at 0.98 across and 0.3 down. That is
    // no matter, as drawPet clips all that `paint` returns to the head.
    paint: (head, c) => {
      const p = on(head);
      return (
        line(
          `M${p(0, -1)}L${p(0, -0.6)}M${p(-0.24, -0.98)}L${p(-0.2, -0.68)}M${p(0.24, -0.98)}L${p(0.2, -0.68)}`,
          8,
          c.dark,
        ) +
        line(
          `M${p(0.98, -0.02)}L${p(0.76, 0.02)}M${p(0.98, 0.3)}L${p(0.78, 0.26)}M${p(-0.98, -0.02)}L${p(-0.76, 0.02)}M${p(-0.98, 0.3)}L${p(-0.78, 0.26)}`,
          7,
          c.dark,
        )
      );
    },
    muzzle: 'cat',
    // `b` is the torso. The tail starts well inside it and is drawn first, so the body, or the
    // baby's head, hides the open end.
    tail: (b, c) =>
      tube(
        `M${b.x + 24} ${b.y + 22}C${b.x + 74} ${b.y + 26} ${b.x + 70} ${b.y - 18} ${b.x + 54} ${b.y - 26}`,
        13,
        c.fur,
      ),
  },
  shiba: {
    behind: (head, c) => pointedEars(head, c, { tip: 1.2 }),
    // The cheeks reach past the head and are clipped there. The oval in the middle comes last and
    // joins them into one light muzzle.
    paint: (head, c) => {
      const side = oval(
        { x: head.x + 0.62 * head.rx, y: head.y + 0.62 * head.ry, rx: 0.56 * head.rx, ry: 0.5 * head.ry },
        c.light,
      );
      const brow = oval({ x: head.x + 0.34 * head.rx, y: head.y - 0.36 * head.ry, rx: 6.5, ry: 4.5 }, c.light);
      return (
        twice(side + brow) +
        oval({ x: head.x, y: head.y + 0.62 * head.ry, rx: 0.5 * head.rx, ry: 0.5 * head.ry }, c.light)
      );
    },
    muzzle: 'dog',
    tail: (b, c) =>
      tube(
        `M${b.x + 26} ${b.y + 16}C${b.x + 62} ${b.y + 16} ${b.x + 66} ${b.y - 26} ${b.x + 44} ${b.y - 24}`,
        17,
        c.fur,
      ),
  },
  'lop-rabbit': {
    behind: () => '',
    paint: () => '',
    // These ears hang down over the sides of the head, so they are drawn after it and after the
    // face. `behind` and `paint` still have to exist, because drawPet calls them for each kind.
    before: (head, c) => {
      const p = on(head);
      const ear = `M${p(0.34, -0.94)}C${p(0.86, -1.3)} ${p(1.36, -0.5)} ${p(1.3, 0.3)}C${p(1.26, 0.86)} ${p(0.92, 0.86)} ${p(0.9, 0.34)}C${p(0.88, -0.1)} ${p(0.74, -0.5)} ${p(0.34, -0.94)}z`;
      const lining = `M${p(0.82, -0.66)}C${p(1.12, -0.4)} ${p(1.18, 0.1)} ${p(1.13, 0.4)}C${p(1.08, 0.62)} ${p(1.02, 0.5)} ${p(1.02, 0.3)}C${p(1.02, -0.1)} ${p(0.96, -0.4)} ${p(0.82, -0.66)}z`;
      return twice(path(ear, c.fur) + path(lining, c.dark, plain));
    },
    muzzle: 'rabbit',
    tail: (b, c) => oval({ x: b.x + 40, y: b.y + 16, rx: 13 }, c.light),
  },
  hamster: {
    behind: (head, c) => roundEars(head, c.fur, '#f7c1ad', 0.27),
    paint: (head, c) =>
      twice(
        oval(
          { x: head.x + 0.66 * head.rx, y: head.y + 0.52 * head.ry, rx: 0.5 * head.rx, ry: 0.56 * head.ry },
          c.light,
        ),
      ) +
      oval({ x: head.x, y: head.y + 0.7 * head.ry, rx: 0.5 * head.rx, ry: 0.5 * head.ry }, c.light) +
      path(`M${on(head)(-0.13, -1.05)}Q${on(head)(0, -0.1)} ${on(head)(0.13, -1.05)}z`, c.dark),
    muzzle: 'rabbit',
    tail: () => '',
  },
  fox: {
    behind: (head, c) => pointedEars(head, c, { tip: 1.46, dark: true }),
    // The light half goes slightly past the middle, to -0.02, so that it overlaps its mirror image
    // and no seam of fur shows between them.
    paint: (head, c) => {
      const p = on(head);
      return twice(
        path(
          `M${p(1.1, -0.1)}C${p(0.7, -0.16)} ${p(0.3, 0.1)} ${p(-0.02, 0.62)}L${p(-0.02, 1.1)}L${p(1.1, 1.1)}z`,
          c.light,
        ),
      );
    },
    muzzle: 'dog',
    // Built like a dark ear: the fur, the light tip clipped to the tail, then the outline once
    // more on top.
    tail: (b, c) => {
      const tail = `M${b.x + 16} ${b.y + 28}C${b.x + 46} ${b.y + 44} ${b.x + 84} ${b.y + 22} ${b.x + 76} ${b.y - 40}C${b.x + 54} ${b.y - 34} ${b.x + 44} ${b.y - 14} ${b.x + 16} ${b.y + 4}z`;
      return (
        path(tail, c.fur) +
        inside(`<path d="${tail}"/>`, oval({ x: b.x + 78, y: b.y - 38, rx: 26, ry: 25 }, c.light)) +
        path(tail, 'none')
      );
    },
  },
  panda: {
    behind: (head, c) => roundEars(head, c.dark, null, 0.31),
    paint: () => '',
    // The patches have the same centres as the eyes that `face` draws over them, 21 × size from
    // the middle. The turn of 28 degrees is mirrored on the left.
    eyes: (c, size) => twice(at(100 + 21 * size, 0, oval({ x: 0, y: 1, rx: 12.5, ry: 15 }, c.dark, plain), size, 28)),
    muzzle: 'bear',
    limbs: (c) => c.dark,
    tail: () => '',
  },
  penguin: {
    behind: () => '',
    paint: (head, c) =>
      twice(
        oval(
          { x: head.x + 0.36 * head.rx, y: head.y + 0.14 * head.ry, rx: 0.46 * head.rx, ry: 0.6 * head.ry },
          c.light,
        ),
      ) + oval({ x: head.x, y: head.y + 0.62 * head.ry, rx: 0.74 * head.rx, ry: 0.5 * head.ry }, c.light),
    muzzle: 'beak',
    limbs: (c) => c.fur,
    // Without this the feet would take the colour of the limbs.
    feet: (c) => c.dark,
    tail: () => '',
  },
  unicorn: {
    // The mane hangs on the left side only, as it is not passed through `twice`. Its locks are
    // listed from the top down and drawn in reverse, so each upper lock lies over the one below.
    behind: (head, c) => {
      const p = on(head);
      const mane = [
        ['#f5a9c0', 0.62, -0.78, 0.42],
        ['#f9d77e', 0.98, -0.34, 0.36],
        ['#8fd6c2', 1.06, 0.22, 0.33],
        ['#b79be8', 0.9, 0.7, 0.3],
      ];
      return (
        mane
          .toReversed()
          .map(([color, across, down, size]) =>
            oval({ x: head.x - across * head.rx, y: head.y + down * head.ry, rx: size * head.rx }, color),
          )
          .join('') +
        twice(path(`M${p(0.4, -0.84)}Q${p(0.56, -1.28)} ${p(0.86, -1.3)}Q${p(0.96, -0.9)} ${p(0.78, -0.54)}z`, c.fur))
      );
    },
    paint: () => '',
    // Drawn after the face, so that the horn stands in front of the head. `foot` is the length of
    // the horn: for a baby it goes from about y 72.5 up to 46.5. The pink lock comes last and lies
    // over the forehead.
    before: (head, _, form) => {
      const [top, foot] = [head.y - head.ry * 0.82, { baby: 26, growing: 38, evolved: 48 }[form]];
      return (
        path(
          `M${head.x - 9} ${top}L${head.x} ${top - foot}L${head.x + 9} ${top}Q${head.x} ${top + 6} ${head.x - 9} ${top}z`,
          GOLD,
        ) +
        line(
          `M${head.x - 6} ${top - foot * 0.24}L${head.x + 5} ${top - foot * 0.38}M${head.x - 3.5} ${top - foot * 0.52}L${head.x + 3} ${top - foot * 0.62}`,
          3,
        ) +
        oval(
          { x: head.x - 0.36 * head.rx, y: head.y - 0.82 * head.ry, rx: 0.24 * head.rx, ry: 0.2 * head.ry },
          '#f5a9c0',
        )
      );
    },
    muzzle: 'smile',
    // A thin pink strand lies on the broad violet one.
    tail: (b) =>
      tube(
        `M${b.x + 26} ${b.y + 12}C${b.x + 54} ${b.y + 4} ${b.x + 66} ${b.y + 16} ${b.x + 58} ${b.y + 34}`,
        15,
        '#b79be8',
      ) +
      line(`M${b.x + 30} ${b.y + 8}C${b.x + 54} ${b.y} ${b.x + 66} ${b.y + 12} ${b.x + 61} ${b.y + 28}`, 5, '#f5a9c0'),
  },
  turtle: {
    behind: () => '',
    paint: (head, c) =>
      oval({ x: head.x, y: head.y - 0.76 * head.ry, rx: 9, ry: 6 }, c.dark) +
      twice(oval({ x: head.x + 0.4 * head.rx, y: head.y - 0.62 * head.ry, rx: 6, ry: 4.4 }, c.dark)),
    muzzle: 'smile',
    shell: true,
    tail: () => '',
  },
  owl: {
    behind: (head, c) => {
      const p = on(head);
      return twice(
        path(`M${p(0.2, -0.88)}Q${p(0.66, -0.9)} ${p(0.92, -1.3)}Q${p(1.06, -0.8)} ${p(0.9, -0.3)}z`, c.dark),
      );
    },
    paint: () => '',
    // At size 1 the right disc spans x 100.5 to 139.5, so the outlines of the two discs meet in
    // the middle. `face` puts the eyes on top.
    eyes: (c, size) => twice(at(100 + 20 * size, 0, oval({ x: 0, y: 0, rx: 19.5 }, c.light, 'stroke-width="4"'), size)),
    muzzle: 'owl',
    tail: () => '',
  },
};

/**
 * Drawn around x 100, with y 0 at the height of the eyes; `face` scales them and moves them into
 * place. The keys are the `muzzle` names in KINDS, and just the beak uses the colours it is
 * handed.
 */
const MUZZLES = {
  smile: () => line('M93 13q7 7 14 0', 4.6),
  cat: () =>
    path('M96.5 10.5h7l-3.5 4z', INK, 'stroke-width="3"') +
    line('M100 15q-1 6 -7.5 5M100 15q1 6 7.5 5', 4) +
    line('M58 10l-13 -3M58 18l-13 2M142 10l13 -3M142 18l13 2', 3),
  dog: () => oval({ x: 100, y: 12, rx: 6.5, ry: 4.6 }, INK, plain) + line('M100 16v3q-1 5 -7.5 4M100 19q1 5 7.5 4', 4),
  bear: () => oval({ x: 100, y: 12, rx: 5.5, ry: 4 }, INK, plain) + line('M94 20q6 5 12 0', 4),
  rabbit: () =>
    oval({ x: 100, y: 10.5, rx: 4.4, ry: 3.4 }, '#e88b85', plain) + line('M100 14v2q-1 5 -7 4M100 16q1 5 7 4', 4),
  beak: (c) => path('M89 10Q100 2 111 10Q100 24 89 10z', c.dark, 'stroke-width="4"'),
  owl: () => path('M93.5 7Q100 2 106.5 7L100 19z', GOLD, 'stroke-width="4"'),
};

/**
 * Everything here is laid out with the eyes at y 0 and moved down as a whole at the end, to 3
 * below the middle of the head. The spots must come before the eyes, which they would otherwise
 * cover.
 */
function face(kind, colors, { head, face: size }) {
  const spots = kind.eyes?.(colors, size) ?? '';
  const eyeColor = kind === KINDS.panda ? '#ffffff' : INK;
  const eyes = twice(
    oval({ x: 100 + 21 * size, y: 0, rx: 6.6 * size }, kind === KINDS.panda ? INK : eyeColor, plain) +
      oval({ x: 100 + 19 * size, y: -2.4 * size, rx: 2.1 * size }, '#ffffff', plain),
  );
  const blush = twice(
    oval({ x: 100 + 36 * size, y: 14 * size, rx: 8 * size, ry: 5.4 * size }, BLUSH, `${plain} opacity=".6"`),
  );
  // The shift keeps x 100 in its place while scaling: at 0.9 it is 10, and 10 + 0.9 × 100 is 100
  // again.
  const muzzle = `<g transform="translate(${100 - 100 * size} 0) scale(${size})">${MUZZLES[kind.muzzle](colors)}</g>`;
  return at(0, head.y + 3, blush + spots + eyes + muzzle);
}

/** One pet in a square of 200. */
export function drawPet(key, form) {
  // `key` must be in both KINDS and COLORS and `form` in FORMS; an unknown one throws.
  const [kind, c, shape] = [KINDS[key], COLORS[key], FORMS[form]];
  const { head, feet, body } = shape;
  // A baby has no body, so tail and shell get its head, 8 narrower on each side, in place of a
  // torso.
  const torso = body ?? { ...head, rx: head.rx - 8 };
  // Limbs fall back on the fur and feet on the limbs: the panda gets dark feet from its dark
  // limbs, while the penguin names its own.
  const limb = kind.limbs?.(c) ?? c.fur;
  const foot = kind.feet?.(c) ?? limb;
  const size = body ? 1 : 0.9;
  // The order of the parts is their depth: what is pushed later covers what came before.
  const parts = [];

  if (form === 'evolved') {
    parts.push(
      `<circle cx="100" cy="104" r="92" fill="#fdf0c4" ${plain}/>`,
      `<circle cx="100" cy="104" r="76" fill="#fbe5a0" ${plain}/>`,
    );
    // Three leaves from a shared root, the lowest first, so that the upper ones overlap it.
    const wing =
      leaf(126, 150, 1.4, 110, DARK_LEAF) + leaf(124, 142, 1.6, 82, LEAF) + leaf(122, 134, 1.5, 54, '#6fd0a0');
    parts.push(twice(wing));
  }
  parts.push(kind.tail(torso, c));
  if (kind.shell) parts.push(shellBehind(torso, head, Boolean(body), c));
  // The feet come before the body, or the baby's head, which hides their upper edge.
  parts.push(twice(oval({ x: 100 + feet.x, y: feet.y, rx: 16 * size, ry: 10 * size }, foot)));
  if (body) {
    // The belly ends at 146 + 8 + 28.8 = 182.8, just below the body's edge at 182. The second
    // outline of the body covers the overlap.
    const belly = oval({ x: body.x, y: body.y + 8, rx: body.rx * 0.66, ry: body.ry * 0.8 }, c.light, plain);
    parts.push(oval(body, c.fur), belly, oval(body, 'none'));
    const arm = at(100 + body.rx * 0.86, body.y - 2, oval({ x: 0, y: 0, rx: 9, ry: 17 }, limb), 1, -22);
    parts.push(twice(arm));
  }
  parts.push(kind.behind(head, c, form));
  // Fill, markings, outline: the clipped markings would hide the inner half of the outline if it
  // were not drawn after them.
  parts.push(oval(head, c.fur), inside(oval(head, INK), kind.paint(head, c)), oval(head, 'none'));
  if (form === 'growing') parts.push(scarf(head));
  if (form === 'evolved') parts.push(collar(head));
  parts.push(face(kind, c, shape), kind.before?.(head, c, form) ?? '');
  // The unicorn has its horn where the sprout would stand, and gets no crown below for the same
  // reason.
  if (form === 'baby' && key !== 'unicorn') parts.push(sprout(head));
  if (form === 'evolved')
    parts.push(key === 'unicorn' ? '' : crown(head), star(26, 46, 1.1), star(176, 60, 0.9), star(166, 28, 0.6));
  // Enlarges the smaller forms to fill the square while keeping them centred: a baby's x 100
  // becomes 112 - 12 = 100.
  const place = { baby: 'translate(-12 -23) scale(1.12)', growing: 'translate(-4 -7) scale(1.04)', evolved: '' }[form];
  return `<g transform="${place}" stroke="${INK}" stroke-width="5" stroke-linecap="round" stroke-linejoin="round">${parts.join('')}</g>`;
}

/**
 * Grown, the shell surrounds the torso and stands out 18 on each side; on a baby it surrounds the
 * head and sits 14 lower. The smaller green oval leaves a dark rim.
 */
function shellBehind(torso, head, isGrown, c) {
  const shell = isGrown
    ? { x: torso.x, y: torso.y - 4, rx: torso.rx + 18, ry: torso.ry + 6 }
    : { x: head.x, y: head.y + 14, rx: head.rx + 14, ry: head.ry - 4 };
  return oval(shell, c.dark) + oval({ ...shell, rx: shell.rx - 9, ry: shell.ry - 8 }, '#84bf7b', plain);
}

/**
 * Grows from the top of the head: for a baby the stalk goes from y 63 to 53, and both leaves start
 * at 55, over its upper end.
 */
const sprout = ({ x, y, ry }) =>
  line(`M${x} ${y - ry}v-10`, 5.5, DARK_LEAF) +
  leaf(x, y - ry - 8, 0.62, -58, DARK_LEAF) +
  leaf(x, y - ry - 8, 0.68, 52, LEAF);

/**
 * The curve passes halfway between its ends and its control point, so it hangs to 1.09 half
 * heights below the middle of the head, not to 1.26. The leaf, turned by 168 degrees, is the loose
 * end that hangs down.
 */
const scarf = ({ x, y, rx, ry }) =>
  tube(`M${x - rx * 0.56} ${y + ry * 0.92}Q${x} ${y + ry * 1.26} ${x + rx * 0.56} ${y + ry * 0.92}`, 9, LEAF) +
  leaf(x + 14, y + ry * 1.06, 0.62, 168, '#6fd0a0');

/**
 * The stone sits at 1.22, a little below the lowest point of the band at 1.10, so that it seems to
 * hang from it.
 */
const collar = ({ x, y, rx, ry }) =>
  tube(`M${x - rx * 0.56} ${y + ry * 0.94}Q${x} ${y + ry * 1.26} ${x + rx * 0.56} ${y + ry * 0.94}`, 7, GOLD) +
  oval({ x, y: y + ry * 1.22, rx: 7.5 }, '#7fd3e8');

/**
 * `twice` mirrors about x 100, so the pair is even because each head in FORMS has its middle
 * there. The golden leaf comes last and covers both stalks.
 */
const crown = ({ x, y, ry }) => twice(leaf(x + 8, y - ry + 2, 0.56, 40, LEAF)) + leaf(x, y - ry + 2, 0.7, 0, GOLD);
