import { momentText } from '#core/time/moment-text.ts';
import { UsageEventCatalogue, type UsageEventName } from '../analytics/model/behavior-presets-model.ts';
import {
  type ActivationStage,
  PLANS,
  type PlatformUserRow,
  REGISTRATION_METHODS,
  USER_SEGMENTS,
  type UserSegment,
} from '../contract/people.ts';

/** A stored filter or a newer service may name what is not known here. */
const labelIn = (labels: Record<string, string>, key: string) =>
  (Object.hasOwn(labels, key) ? labels[key] : key) ?? key;

export const planLabel = (plan: string) => labelIn(PLANS, plan);
export const registrationMethodLabel = (method: string) => labelIn(REGISTRATION_METHODS, method);

export function membershipLabel(status: string): string {
  if (status === 'PAST_DUE') return '待处理';
  return status === 'CANCELED' || status === 'EXPIRED' ? '已结束' : '有效';
}

export function dataStateLabel({ dataState }: Pick<ActivationStage, 'dataState'>): string {
  if (dataState === 'PARTIAL') return '历史数据可能不完整';
  return dataState === 'COLLECTING' ? '埋点数据采集中' : '数据完整';
}

/** As "保存座位表 · seating_saved". */
export const usageEventText = (eventName: string) =>
  Object.hasOwn(UsageEventCatalogue, eventName)
    ? `${UsageEventCatalogue[eventName as UsageEventName].label} · ${eventName}`
    : eventName;

type Contact = Pick<PlatformUserRow, 'registrationLabel' | 'registrationMethod' | 'email'>;

/** As far as the service lets the operator see it; without one the word for its kind. */
export function contactText({ registrationLabel, registrationMethod, email }: Contact): string {
  if (registrationLabel) return registrationLabel;
  const isKnownKind = registrationMethod === 'PHONE' || registrationMethod === 'EMAIL';
  return (isKnownKind ? registrationMethodLabel(registrationMethod) : email) || '—';
}

export const isUserSegment = (key: string | null): key is UserSegment =>
  key !== null && Object.hasOwn(USER_SEGMENTS, key);

/** By the operator's own clock. */
export const userTime = (time: string | null | undefined) => momentText(time);

export const countText = (count: number) => count.toLocaleString('zh-CN');
