import * as z from 'zod/mini';
import { trimmedText } from '#core/request/trimmed-text.ts';

/** Public documents for one task of a teacher, in order. What is edited is a draft until its review. */
export interface ContentTopic {
  id: string;
  slug: string;
  status: 'DRAFT' | 'PUBLISHED' | 'OFFLINE';
  rowVersion: number;
  draftTitle: string;
  draftSummary: string;
  draftPosition: number;
  draftResourceIds: string[];
  publishedTitle: string;
  publishedResourceIds: string[];
}

export const LONGEST_TOPIC_TITLE = 60;
export const LONGEST_TOPIC_SUMMARY = 180;
/** Shorter ones don't say what the topic is for. */
export const SHORTEST_TOPIC_SUMMARY = 10;
export const MOST_TOPIC_POSITION = 99;
export const MOST_TOPIC_RESOURCES = 20;

const topicTitle = trimmedText(LONGEST_TOPIC_TITLE);
export const newTopic = z.object({ title: topicTitle });
export const topicDraft = z.object({
  title: topicTitle,
  summary: trimmedText(LONGEST_TOPIC_SUMMARY, 0),
  position: z.int().check(z.minimum(1), z.maximum(MOST_TOPIC_POSITION)),
  resourceIds: z
    .array(z.uuid())
    .check(z.maxLength(MOST_TOPIC_RESOURCES))
    .check(z.refine((ids) => new Set(ids).size === ids.length)),
});
export type TopicDraft = z.output<typeof topicDraft>;

/** A published resource that a topic may take. */
export interface EligibleResource {
  id: string;
  revision: { title: string };
}

/** Why something is refused or taken offline. */
export const SHORTEST_REASON = 5;
export const LONGEST_REASON = 500;

/** What a teacher recommends to everybody, with what she declares about her rights. */
export interface PublicSubmission {
  id: string;
  title: string;
  rightsBasis: 'ORIGINAL' | 'AUTHORIZED';
  createdAt: string;
  rightsStatement: string;
  sourceNote: string;
  usageLicense: string;
  attribution: string;
  sourceName: string;
  sourceBytes: number;
  sourceSha256: string;
  /** Author and circle still stand by it. */
  sourceAvailable: boolean;
  /** The draft made of it. */
  publicResourceId: string;
}

/** Whether teachers come for another original some days after their first one. */
export interface DeliveryRetentionWindow {
  state: 'COMPLETE' | 'PARTIAL' | 'OBSERVING' | 'EMPTY';
  rate: number | null;
  cohortStartsOn: string;
  cohortEndsOn: string;
  returnedUsers: number;
  denominator: number;
  /** Their day has not come yet. */
  observingUsers: number;
  unknownPriorUsers: number;
}

/** Visitors are browsers, users are accounts: the ones are never divided by the others. */
export interface PublicResourceMetrics {
  collectionStartedAt: string | null;
  detailVisitors: number;
  previewVisitors: number;
  intentVisitors: number;
  authPromptVisitors: number;
  authReturnedVisitors: number;
  authReturnedNewVisitors: number;
  authReturnedExistingVisitors: number;
  authReturnedUsers: number;
  deliveryUsers: number;
  deliveryResponses: number;
  transferCollectionStartedAt: string | null;
  transferStarted: number;
  transferCompleted: number;
  transferInterrupted: number;
  transferFailed: number;
  transferInFlight: number;
  deliveryRetention: { d7: DeliveryRetentionWindow; d30: DeliveryRetentionWindow } | null;
}
