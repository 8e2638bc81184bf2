/** Where an icon lies on the atlas, in percent of the window through which it is seen. */
export interface AtlasCell {
  /** Width and height of the whole atlas. */
  size: number;
  left: number;
  top: number;
}

const COLUMNS = [-11.3636, -125.5682, -243.1818, -363.6364, -482.9545, -600];
const ROWS = [-107.9545, -206.8182, -306.8182, -407.3864, -503.4091, -601.1364];

const GRID = [
  ['UsersRound', 'RefreshCw', 'BookOpen', 'Brain', 'HelpCircle', 'Hand'],
  ['PenLine', 'RotateCcw', 'BookMarked', 'BookOpenCheck', 'TrendingUp', 'Dumbbell'],
  ['Activity', 'Trophy', 'Sparkles', 'Moon', 'Palette', 'Award'],
  ['Eye', 'Music', 'Presentation', 'Brush', 'ClipboardCheck', 'Leaf'],
  ['AlarmClock', 'BellRing', 'XCircle', 'TriangleAlert', 'FileX', 'EyeOff'],
  ['MessageCircleX', 'PersonStanding', 'MoonStar', 'Music2', 'Trash2', 'Tag'],
];

const inGrid = GRID.flatMap((names, row) =>
  names.map((name, column) => [name, { size: 712.5, left: COLUMNS[column] ?? 0, top: ROWS[row] ?? 0 }] as const),
);

export const EvaluationIconAtlas: ReadonlyMap<string, AtlasCell> = new Map([
  ...inGrid,
  ['Handshake', { size: 653.125, left: -6.25, top: -6.25 }],
  ['ShieldCheck', { size: 764.6341, left: -373.1707, top: -7.3171 }],
  ['HeartHandshake', { size: 764.6341, left: -474.3902, top: -7.3171 }],
  ['HelpingHand', { size: 764.6341, left: -571.9512, top: -7.3171 }],
  ['MessageCircleHeart', { size: 764.6341, left: -660.9756, top: -7.3171 }],
]);

/** The drawing of another icon, where there is none of its own. */
const SAME: Record<string, string> = { Users: 'UsersRound' };

export const evaluationIconCell = (icon: string): AtlasCell =>
  (EvaluationIconAtlas.get(SAME[icon] ?? icon) ?? EvaluationIconAtlas.get('Tag')) as AtlasCell;
