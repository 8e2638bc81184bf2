import { expect, test } from 'vitest';
import { detectScoreColumns } from '../../../model/score-sheet/score-columns.ts';
import { type ImportChoices, newChoices, readChoices } from './import-choices.ts';

const read = (headers: string[], chosen?: ImportChoices['matchMode']) => {
  const choices: ImportChoices = {
    ...newChoices('multi', ''),
    source: 'paste',
    pastedText: `${headers.join('\t')}\n`,
    mapping: detectScoreColumns(headers),
    ...(chosen && { matchMode: chosen }),
  };
  return readChoices(choices, [], []).matchMode;
};

test('a sheet without classes is matched by the roster, unless the teacher says otherwise', () => {
  expect(read(['姓名', '语文', '数学'])).toBe('student');
  expect(read(['班级', '学号', '姓名', '语文'])).toBe('class');
  expect(read(['姓名', '语文', '数学'], 'class')).toBe('class');
  expect(readChoices(newChoices('multi', ''), [], []).matchMode).toBe('class');
});
