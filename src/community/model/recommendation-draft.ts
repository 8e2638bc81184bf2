/*
 * Leads a recommendation from an empty form to the fields that are sent. isComplete and toFields
 * use the same schema, so a draft that passes the first can be converted by the second; toFields
 * throws on any other.
 */
import {
  type CircleResourceFile,
  PUBLIC_FILE_BYTES,
  type PublicRecommendationFields,
  publicRecommendationFields,
  publicTypes,
} from '../contract/circle-resources.ts';

/** What the form of a recommendation holds until it is complete. */
export type RecommendationDraft = Omit<PublicRecommendationFields, 'publicRightsConfirmed' | 'privacyConfirmed'> & {
  /**
   * Plain booleans let the form start with both confirmations unticked.
   */
  publicRightsConfirmed: boolean;
  privacyConfirmed: boolean;
};

export const newRecommendation = (): RecommendationDraft => ({
  fileId: '',
  rightsBasis: 'ORIGINAL',
  rightsStatement: '',
  sourceNote: '',
  usageLicense: '',
  attribution: '',
  publicRightsConfirmed: false,
  privacyConfirmed: false,
});

/** Whether closing the form loses something. */
export const isBegun = ({ rightsStatement, sourceNote, usageLicense, attribution }: RecommendationDraft): boolean =>
  [rightsStatement, sourceNote, usageLicense, attribution].some((text) => text.trim() !== '');

/**
 * All three conditions must hold, and a file of exactly PUBLIC_FILE_BYTES still passes.
 */
export const mayBeRecommended = ({ status, mimeType, size }: CircleResourceFile): boolean =>
  status === 'READY' && publicTypes.includes(mimeType) && size <= PUBLIC_FILE_BYTES;

/**
 * Never throws, so it can be asked about a half-filled draft.
 */
export const isComplete = (draft: RecommendationDraft): boolean => publicRecommendationFields.safeParse(draft).success;

/** Trimmed, as it is sent. */
export const toFields = (draft: RecommendationDraft): PublicRecommendationFields =>
  publicRecommendationFields.parse(draft);
