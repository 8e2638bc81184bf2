import * as z from 'zod/mini';
import { textOrNull } from './schemas.ts';

export const gradeRanges = [
  { value: 'PRESCHOOL', label: '幼教' },
  { value: 'PRIMARY', label: '小学' },
  { value: 'JUNIOR', label: '初中' },
  { value: 'SENIOR', label: '高中' },
  { value: 'HIGHER', label: '大学/高等教育' },
  { value: 'OTHER', label: '其他/综合' },
] as const;
export type GradeRange = (typeof gradeRanges)[number]['value'];

export function gradeRangeLabel(code: unknown): string | null {
  return gradeRanges.find(({ value }) => value === code)?.label ?? null;
}

export function gradeRangeFromLabel(text: unknown): GradeRange | null {
  return gradeRanges.find(({ label }) => label === text)?.value ?? null;
}

export const onboardingProfile = z.object({
  identity: z.catch(z.nullable(z.enum(['TEACHER', 'STUDENT', 'GUARDIAN'])), null),
  gradeRange: z.catch(z.nullable(z.enum(gradeRanges.map(({ value }) => value))), null),
  gradeDetail: textOrNull(z.maxLength(64)),
});
export type OnboardingProfile = z.output<typeof onboardingProfile>;
