import { fail } from '#service/fail.ts';

/** More than the largest school lists. While the service looks at the cells of a file, it answers nobody else. */
const MOST_CELLS = 1_000_000;

export function refuseTooMany(cells: number) {
  if (cells > MOST_CELLS) fail(422, 'TOO_LARGE', '文件内容过多，请只保留学生名单后重试');
}
