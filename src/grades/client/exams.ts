import { isAbortError, KelvoApiError, messageOf } from '#core/errors.ts';
import { isRecord } from '#core/is-record.ts';
import { textOf } from '#core/text-of.ts';
import { createDataClient } from '#core/transport.ts';

export interface Exam {
  id: string;
  title: string;
  subjectName: string;
  /** YYYY-MM-DD; empty when the service has no usable date. */
  occurredOn: string;
  status: string;
  scoreCount: number;
}

type ExamListResult =
  | { kind: 'ready'; exams: Exam[] }
  | { kind: 'unavailable'; message: string; httpStatus?: number; code?: string | null };

const request = createDataClient('成绩服务暂时不可用');

function readExam(row: unknown): Exam[] {
  if (!isRecord(row) || typeof row.id !== 'string' || typeof row.title !== 'string') return [];
  const { id, title } = row;
  const occurredOn = /^\d{4}-\d{2}-\d{2}/.exec(textOf(row.occurredOn))?.[0] ?? '';
  const { subjectName, status, scoreCount } = row;
  return [
    {
      id,
      title,
      occurredOn,
      subjectName: textOf(subjectName),
      status: textOf(status),
      scoreCount: Number(scoreCount) || 0,
    },
  ];
}

export async function listExams(signal?: AbortSignal): Promise<ExamListResult> {
  try {
    const answer = await request('/api/kelvo/v1/grades/exams', { signal });
    if (!Array.isArray(answer)) return { kind: 'unavailable', message: '考试数据格式无效' };
    return { kind: 'ready', exams: answer.flatMap(readExam) };
  } catch (error) {
    if (isAbortError(error)) throw error;
    const message = messageOf(error, '暂时无法连接成绩服务');
    if (!(error instanceof KelvoApiError)) return { kind: 'unavailable', message };
    return { kind: 'unavailable', message, httpStatus: error.status, code: error.code };
  }
}
