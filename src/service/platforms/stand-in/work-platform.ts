/** A school, as 企业微信, 钉钉 and 飞书 know it. A test changes it. */
export interface School {
  departments: { id: string; name: string /** null: directly under the school. */; parent: string | null }[];
  people: Worker[];
}

export interface Worker {
  id: string;
  name: string;
  title: string;
  staffNo: string;
  phone: string;
  email: string;
  /** The main one first; none: she belongs to the school itself. */
  departments: string[];
}

export function newSchool(): School {
  const department = (id: string, name: string, parent: string | null = null) => ({ id, name, parent });
  const worker = (id: string, name: string, title: string, number: number, departments: string[]): Worker => ({
    ...{ id, name, title, departments, staffNo: `T00${number}`, phone: `1391000000${number}` },
    email: `${id}@qinghe.example`,
  });
  return {
    departments: [department('2', '教务处'), department('3', '德育处'), department('4', '信息中心', '2')],
    people: [
      worker('fangyanqiu', '方砚秋', '校长', 1, []),
      worker('linxiaoyu', '林晓雨', '班主任', 2, ['3', '2']),
      worker('zhoumingyuan', '周明远', '数学教师', 3, ['2']),
      worker('gaoyaning', '高雅宁', '信息技术教师', 4, ['4']),
    ],
  };
}
