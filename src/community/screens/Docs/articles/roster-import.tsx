/*
 * Supplies the manual article on importing a roster, together with a table of the column headers
 * the import knows. The table is built from the import's own field list, labels and synonyms, so
 * it follows them without an edit here. The rest, such as the file size limit and the treatment of
 * repeated student numbers, is plain prose that must be changed by hand along with the import.
 */
import { Table } from '#core/kit/Table.tsx';
import { IMPORT_FIELDS } from '#roster/contract/student-import.ts';
import { IMPORT_FIELD_LABELS, IMPORT_FIELD_SYNONYMS } from '#roster/model/import/import-fields.ts';
import type { ManualItem } from '../manual.ts';
import { Name, PageLink, Points, Steps, Tip } from './rich-text.tsx';

/**
 * Kept here by hand, so a change to what the import requires must be repeated in this list. The
 * entries are compared with the names in IMPORT_FIELDS, letter for letter.
 */
const REQUIRED = ['studentNo', 'fullName'];
/**
 * One Han character is enough: `学生ID` passes and `name` does not. The `u` flag is needed for
 * `\p{…}` to be read as a Unicode property.
 */
const isChinese = (word: string) => /\p{Script=Han}/u.test(word);

/**
 * Rows come in the order of IMPORT_FIELDS. Synonyms without a Han character are left out of the
 * second column, and a field that had no others would show an empty cell.
 */
function FieldTable() {
  return (
    <div className="overflow-clip rounded-sheet border border-line">
      <Table scroll>
        <thead>
          <tr>
            <th>学生资料</th>
            <th>能认出的表头</th>
            <th>必填</th>
          </tr>
        </thead>
        <tbody>
          {IMPORT_FIELDS.map((field) => (
            <tr key={field}>
              <td className="whitespace-nowrap font-semibold text-ink">{IMPORT_FIELD_LABELS[field]}</td>
              <td className="whitespace-normal py-2 md:min-w-60">
                {IMPORT_FIELD_SYNONYMS[field].filter(isChinese).join('、')}
              </td>
              <td>{REQUIRED.includes(field) ? '是' : '—'}</td>
            </tr>
          ))}
        </tbody>
      </Table>
    </div>
  );
}

export const rosterImport: ManualItem = {
  id: 'roster-import',
  title: '新建班级与导入名册',
  summary: '用 Excel 表格或粘贴文本批量导入学生名单：步骤、能识别的表头，以及重复学号怎样处理。',
  toc: [
    {
      id: 'excel-import',
      title: '导入步骤',
      content: (
        <>
          <p>
            先在<PageLink to="/class/roster">学生名册</PageLink>点<Name>新建班级</Name>
            ，或在页面顶部切换到要导入的班级，再点<Name>导入学生</Name>。
          </p>
          <Steps>
            <li>
              选择来源。<Name>文本导入</Name>：粘贴从表格复制的内容；<Name>智能导入</Name>
              ：名单是截图时，照页面上的提示转成表格再粘贴；<Name>上传文件</Name>：CSV、XLSX 或 XLS，最大 8MB；
              <Name>逐个添加</Name>：适合转来一两名学生的时候。
            </li>
            <li>
              在<Name>智能匹配</Name>一步核对每项资料取自哪一列，认错的可以重新选择。
            </li>
            <li>
              点<Name>下一步：预检并查看结果</Name>，看清每一行是新建、更新、跳过还是失败。
            </li>
            <li>
              点<Name>确认导入有效行</Name>。在这之前，名册不会有任何变化。
            </li>
          </Steps>
          <Tip>
            没有现成的表格？在<Name>上传文件</Name>里点<Name>下载模板</Name>，照着填写即可。
          </Tip>
        </>
      ),
    },
    {
      id: 'field-mapping',
      title: '能识别的表头',
      content: (
        <>
          <p>学校现有的表格通常不用改。表头是下面任何一种写法，都会自动对上：</p>
          <FieldTable />
        </>
      ),
    },
    {
      id: 'validation',
      title: '重复与错误检查',
      content: (
        <>
          <p>提交前会先检查学号、学生档案与班级关系。</p>
          <Points>
            <li>
              同一学号在文件里出现两次，后一行记为<Name>失败</Name>，并写明“文件内学号重复”。
            </li>
            <li>
              学生已在名册里，由你决定<Name>跳过</Name>还是<Name>覆盖已映射字段</Name>；没有对应列的资料保持不变。
            </li>
            <li>
              有问题的行不影响其他行。点<Name>下载错误文件</Name>，改好后再导入一次。
            </li>
          </Points>
        </>
      ),
    },
  ],
};
