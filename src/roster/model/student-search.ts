/** A row of any list of students. */
export interface NamedStudent {
  fullName?: string | null;
  studentNo?: string | null;
}

export interface BatchMatchResult<Student> {
  /** Each student once, in the order in which the tokens found them. */
  matched: Student[];
  /** Tokens that found nobody; a repeated one stands here repeatedly. */
  unmatched: string[];
  tokens: string[];
}

// The first character of each letter (no word begins with i, u or v) in the pinyin order of the collation.
const FIRST_OF_LETTER = [...'吖丷嚓咑妸发旮哈丌咔垃呣拏喔妑七呥仨他屲夕丫帀'];
const LETTERS = 'abcdefghjklmnopqrstwxyz';
const pinyinOrder = new Intl.Collator('zh-CN', { sensitivity: 'base' });

function initialOf(character: string): string {
  if (/[a-z\d]/i.test(character)) return character.toLowerCase();
  if (character < '\u3400' || character > '\u9fff') return '';
  if (character === '曾') return 'z'; // zēng as a surname, but the collation has céng
  const index = FIRST_OF_LETTER.findLastIndex((first) => pinyinOrder.compare(character, first) >= 0);
  return LETTERS.charAt(index);
}

/** The first letters of a name's syllables: 李希文 gives "lxw". */
export function pinyinInitials(text: string): string {
  return Array.from(text, initialOf).join('');
}

function normalizeSearchText(text: string): string {
  return text.normalize('NFKC').toLowerCase().replace(/\s/g, '');
}

export function studentSearchKey({ fullName, studentNo }: NamedStudent): string {
  const name = fullName ?? '';
  return normalizeSearchText(`${name}${studentNo ?? ''}${pinyinInitials(name)}`);
}

/** Whether a search for a name, a number or pinyin initials finds the student. */
export function matchesStudentQuery(student: NamedStudent, query: string): boolean {
  return studentSearchKey(student).includes(normalizeSearchText(query));
}

/** "A" to "Z", or "#" for a name without a letter to begin with. */
export function studentAlphabetKey(name: string): string {
  const first = pinyinInitials(name).charAt(0).toUpperCase();
  return /[A-Z]/.test(first) ? first : '#';
}

function normalizeBatchToken(text: string): string {
  return normalizeSearchText(text)
    .replace(/^[@#]/, '')
    .replace(/[。．.]+$/, '');
}

/** Finds the students of a pasted list of names or numbers. A name finds everyone who bears it. */
export function matchStudentsByBatch<Student extends NamedStudent>(
  text: string,
  students: readonly Student[],
): BatchMatchResult<Student> {
  const tokens = text
    .split(/[\s,，、;；|/\\]+/)
    .map(normalizeBatchToken)
    .filter(Boolean);
  const byName = new Map<string, Student[]>();
  const byNumber = new Map<string, Student[]>();
  for (const student of students) {
    const name = normalizeBatchToken(student.fullName ?? '');
    byName.set(name, [...(byName.get(name) ?? []), student]);
    byNumber.set(normalizeBatchToken(student.studentNo ?? ''), [student]);
  }
  const find = (token: string) => byName.get(token) ?? byNumber.get(token) ?? [];
  return {
    matched: [...new Set(tokens.flatMap(find))],
    unmatched: tokens.filter((token) => find(token).length === 0),
    tokens,
  };
}
