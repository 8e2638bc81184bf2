import { useComposedText } from '#core/kit/use-composed-text.ts';
import { type CadreField, fieldKey, readField } from '../../model/cadre/cadre-fields.ts';
import type { CadreAutosaveStatus } from './desk/cadre-desk.ts';
import { useCadreWorkspace } from './workspace.ts';

/** The text of a part of the chart, and what happens when it is typed into. */
export function useCadreText(field: CadreField, blankMessage?: string) {
  const { desk, chart } = useCadreWorkspace();
  const key = fieldKey(field);
  const text = Object.hasOwn(chart.typed, key) ? (chart.typed[key] as string) : readField(chart.store, field);
  return { text, type: (typed: string) => desk.type(field, typed, blankMessage) };
}

/** Properties for a text field that saves by itself. */
export function useCadreField(field: CadreField, blankMessage?: string) {
  const { desk, isLocked } = useCadreWorkspace();
  const { text, type } = useCadreText(field, blankMessage);
  return {
    ...useComposedText(text, type),
    onBlur: () => desk.leave(field),
    disabled: isLocked,
    'data-unwatched': true,
  };
}

export const AUTOSAVE_TEXTS: Record<CadreAutosaveStatus, string> = {
  idle: '修改后自动保存',
  waiting: '等待自动保存…',
  saved: '已自动保存到本机',
  error: '自动保存失败，请修正后重试',
};
