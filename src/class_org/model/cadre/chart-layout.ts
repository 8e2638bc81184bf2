/*
 * Turns a store into boxes and link paths, ready to be drawn. After validation each node is
 * measured on its own, then the tree is surveyed from the leaves up for the width each subtree
 * needs, and finally the nodes are placed from the top down. Placing depends on the spans and
 * depths from the survey, so the order can't change. Nodes of one depth share an upper edge, set
 * by the tallest nodes above them.
 */
import {
  type CadreGroup,
  type CadreInitialNode,
  type CadreStore,
  getCadreAssignments,
  validateCadreStore,
} from './cadre-store.ts';

/** Boxes and lines of the chart, in units that are pixels at 100 %. */
export interface CadreChartLayout {
  nodes: CadreChartNode[];
  links: CadreChartLink[];
  width: number;
  height: number;
}

/**
 * The position is that of the upper left corner: for nodes within the chart, for the cards of
 * positions within their department.
 */
interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface CadreChartNode extends Box {
  id: string;
  parentId: string | null;
  kind: 'initial' | 'department';
  label: string;
  lines: string[];
  annotation: string[];
  roles: CadreChartRole[];
  roleCount: number;
  /** Somebody with two positions counts twice. */
  assignedCount: number;
  headerHeight: number;
}

/** The card of a position, placed within its department. */
export interface CadreChartRole extends Box {
  role: string;
  lines: string[];
  studentBadges: StudentNameBadge[];
  assignedCount: number;
}

export interface StudentNameBadge {
  name: string;
  lines: string[];
  width: number;
  height: number;
}

export interface CadreChartLink {
  /** The node that it leads to. */
  id: string;
  path: string;
}

const CARDS_IN_ROW = 2;
const CARD = { width: 176, minHeight: 116, gap: 12, inset: 10 };
/**
 * 2 × 10 + 2 × 176 + 12 = 384, the same for a department with one position or none.
 */
const DEPARTMENT_WIDTH = 2 * CARD.inset + CARDS_IN_ROW * CARD.width + CARD.gap;
const ROOT_WIDTH = 288;
const SIBLING_GAP = 28;
const TREE_GAP = 48;
const LEVEL_GAP = 56;
const MARGIN = 32;
const CORNER = 16;
const ARROW_GAP = 8;
const SMALLEST = { width: 352, height: 180 };

const LABEL_LENGTH = 16;
const ANNOTATION_LENGTH = 19;
const ROLE_LENGTH = 10;
/**
 * A badge is 18 wider than its text, hence 130 and 148; badgeOf adds the same 18.
 */
const BADGE = { textWidth: 130, maxWidth: 148, gap: 4 };
/** Where the names begin in a card, and how high the line is that stands there without any. */
const BADGES_TOP = 64;
const NOBODY_HEIGHT = 15;

const UNKNOWN_STUDENT = '名册未找到该学生';

/**
 * A blank name counts as missing, like an unknown id.
 */
export const nameOfStudent = (studentNames: ReadonlyMap<string, string>, id: string): string =>
  studentNames.get(id)?.trim() || UNKNOWN_STUDENT;

const sum = (numbers: number[]) => numbers.reduce((total, number) => total + number, 0);
/**
 * The length of boxes in a row with gaps between them. An empty row gives 0, not a negative gap.
 */
const spread = (sizes: number[], gap: number) => sum(sizes) + gap * Math.max(0, sizes.length - 1);

/** Lines of so many characters; a line break begins a new one. */
function wrap(text: string, length: number): string[] {
  // Splitting into code points keeps characters outside the basic plane whole. An empty line still
  // counts as one, so that blank lines keep their height.
  return text.split(/\r?\n/).flatMap((line) => {
    const characters = [...line];
    const count = Math.max(1, Math.ceil(characters.length / length));
    return Array.from({ length: count }, (_, index) => characters.slice(index * length, (index + 1) * length).join(''));
  });
}

/**
 * Two lines at most. If a third would be needed, the second keeps nine characters and ends in an
 * ellipsis, which makes ten again.
 */
function wrapRole(name: string): string[] {
  const [first = '', second, third] = wrap(name, ROLE_LENGTH);
  if (second === undefined) return [first];
  return [first, third === undefined ? second : `${[...second].slice(0, ROLE_LENGTH - 1).join('')}…`];
}

/**
 * An estimate without measuring the font: 13 for characters above U+2FFF, such as Chinese ones,
 * and 7 for the others.
 */
const widthOf = (text: string) =>
  sum([...text].map((character) => ((character.codePointAt(0) ?? 0) > 0x2fff ? 13 : 7)));

function badgeOf(name: string): StudentNameBadge {
  const lines = [''];
  for (const character of name) {
    const line = lines.at(-1) as string;
    // Ten Chinese characters are 130 wide and still fit; the eleventh begins a new line. The check
    // for an empty line keeps a character from leaving a blank line before it.
    if (line && widthOf(line + character) > BADGE.textWidth) lines.push(character);
    else lines[lines.length - 1] = line + character;
  }
  const width = Math.min(BADGE.maxWidth, 18 + Math.max(...lines.map(widthOf)));
  return { name, lines, width, height: Math.max(18, 5 + 15 * lines.length) };
}

function cardOf(role: string, studentIds: string[], studentNames: ReadonlyMap<string, string>) {
  const studentBadges = studentIds.map((id) => badgeOf(nameOfStudent(studentNames, id)));
  const names = studentBadges.map(({ height }) => height);
  // One name gives 64 + 20 + 10 = 94, so the least height of 116 applies; two names give 118.
  const namesHeight = names.length > 0 ? spread(names, BADGE.gap) : NOBODY_HEIGHT;
  const height = Math.max(CARD.minHeight, BADGES_TOP + namesHeight + 10);
  return { role, lines: wrapRole(role), studentBadges, assignedCount: studentIds.length, width: CARD.width, height };
}

type Measured = Omit<CadreChartNode, 'x' | 'y'>;

/**
 * Finds the size of a node and the places of its cards within it, without knowing where the node
 * will stand. The initial node goes through the same steps with no cards, and is told from a
 * department by its lack of `roles`.
 */
function measure(
  node: CadreInitialNode | CadreGroup,
  { assignments }: CadreStore,
  studentNames: ReadonlyMap<string, string>,
): Measured {
  const isDepartment = 'roles' in node;
  const lines = wrap(node.label, LABEL_LENGTH);
  const annotation = node.annotation ? wrap(node.annotation, ANNOTATION_LENGTH) : [];
  const headerHeight = (isDepartment ? 48 : 70) + 18 * (lines.length - 1);
  // A department with a one-line label and no annotation has its cards begin at 48 + 26 = 74; one
  // line of annotation moves them to 48 + 22 + 17 = 87.
  const bodyTop = headerHeight + (annotation.length > 0 ? 22 + 17 * annotation.length : 26);

  const cards = (isDepartment ? node.roles : []).map((role) =>
    cardOf(role, getCadreAssignments(assignments, role), studentNames),
  );
  const roles: CadreChartRole[] = [];
  let bottom = bodyTop;
  // Cards fill rows of two. Each row begins below the taller card of the row before it, so a long
  // list of names can't run into the next row. Without cards the bottom stays at bodyTop.
  for (let first = 0; first < cards.length; first += CARDS_IN_ROW) {
    const row = cards.slice(first, first + CARDS_IN_ROW);
    const y = first === 0 ? bodyTop : bottom + CARD.gap;
    roles.push(...row.map((card, column) => ({ ...card, x: CARD.inset + column * (CARD.width + CARD.gap), y })));
    bottom = y + Math.max(...row.map(({ height }) => height));
  }
  return {
    id: node.id,
    parentId: isDepartment ? node.parentId : null,
    kind: isDepartment ? 'department' : 'initial',
    label: node.label,
    lines,
    annotation,
    roles,
    roleCount: roles.length,
    assignedCount: sum(roles.map(({ assignedCount }) => assignedCount)),
    headerHeight,
    width: isDepartment ? DEPARTMENT_WIDTH : ROOT_WIDTH,
    height: bottom + 14,
  };
}

/** Throws, in words for the teacher, when the store breaks a rule. */
export function layoutCadreChart(store: CadreStore, studentNames: ReadonlyMap<string, string>): CadreChartLayout {
  // Has to come first: departments in a circle or below an unknown parent would never be reached
  // from the top and would get no place.
  validateCadreStore(store);
  const measured = [...(store.initialNode ? [store.initialNode] : []), ...store.groups].map((node) =>
    measure(node, store, studentNames),
  );
  const childrenOf = (id: string | null) => measured.filter(({ parentId }) => parentId === id);

  const depths = new Map<Measured, number>();
  const spans = new Map<Measured, number>();
  const spanOf = (nodes: Measured[], gap: number) =>
    spread(
      nodes.map((node) => spans.get(node) ?? 0),
      gap,
    );
  // Notes the depth on the way down and the span on the way back, since a span needs those of the
  // children. It is the node's own width or that of its children with their gaps, whichever is
  // larger: three departments below `core` need 3 × 384 + 2 × 28 = 1208.
  function survey(node: Measured, depth: number) {
    depths.set(node, depth);
    const children = childrenOf(node.id);
    for (const child of children) survey(child, depth + 1);
    spans.set(node, Math.max(node.width, spanOf(children, SIBLING_GAP)));
  }
  const tops = childrenOf(null);
  for (const node of tops) survey(node, 0);

  const levels: number[] = [];
  // Parents enter `depths` before their children, so `levels` is filled without holes.
  for (const [node, depth] of depths) levels[depth] = Math.max(levels[depth] ?? 0, node.height);
  const topOf = (depth: number) => MARGIN + sum(levels.slice(0, depth)) + LEVEL_GAP * depth;

  const placed = new Map<string, CadreChartNode>();
  // Sets siblings side by side, each in the middle of its span. In the default chart the initial
  // node has a span of 1208 and gets x = 32 + (1208 − 288) / 2 = 492.
  function place(nodes: Measured[], left: number, gap: number) {
    let x = left;
    for (const node of nodes) {
      const span = spans.get(node) ?? 0;
      placed.set(node.id, { ...node, x: x + (span - node.width) / 2, y: topOf(depths.get(node) ?? 0) });
      const children = childrenOf(node.id);
      // Children narrower than their parent are centred below it; otherwise they begin at the left
      // edge of the span.
      place(children, x + (span - spanOf(children, SIBLING_GAP)) / 2, SIBLING_GAP);
      x += span + gap;
    }
  }
  place(tops, MARGIN, TREE_GAP);

  // Back to the order of the store, with the initial node first, whatever order the tree was
  // placed in.
  const nodes = measured.map(({ id }) => placed.get(id) as CadreChartNode);
  return {
    nodes,
    links: nodes.flatMap((child) => {
      const parent = child.parentId === null ? undefined : placed.get(child.parentId);
      return parent ? [{ id: child.id, path: linkPath(parent, child) }] : [];
    }),
    width: Math.max(SMALLEST.width, 2 * MARGIN + spanOf(tops, TREE_GAP)),
    height: Math.max(SMALLEST.height, 2 * MARGIN + spread(levels, LEVEL_GAP)),
  };
}

/** From the middle below the parent to the middle above the child, with round corners. */
function linkPath(parent: Box, child: Box): string {
  const from = { x: parent.x + parent.width / 2, y: parent.y + parent.height };
  const to = { x: child.x + child.width / 2, y: child.y - ARROW_GAP };
  // The horizontal part runs halfway up the gap above the child. It is measured from the child
  // because a parent may be shorter than others on its level.
  const run = child.y - LEVEL_GAP / 2;
  const way = to.x - from.x;
  // Boxes in line get a straight stroke; the tolerance of 1 allows for fractions from the halving.
  if (Math.abs(way) < 1) return `M ${from.x} ${from.y} V ${to.y}`;
  // Half the sideways distance is the limit, or the two curves would overlap: boxes 20 apart get a
  // radius of 10. Below the run there are 56 / 2 − 8 = 20 units to the arrow, enough for a corner
  // of 16; a larger CORNER or ARROW_GAP has to keep within that.
  const radius = Math.max(0, Math.min(CORNER, Math.abs(way) / 2, run - from.y));
  const side = Math.sign(way) * radius;
  return [
    `M ${from.x} ${from.y} V ${run - radius} Q ${from.x} ${run} ${from.x + side} ${run}`,
    `H ${to.x - side} Q ${to.x} ${run} ${to.x} ${run + radius} V ${to.y}`,
  ].join(' ');
}
