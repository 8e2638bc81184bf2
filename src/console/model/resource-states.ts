import type { ResourceStatus, ReviewState } from '../contract/public-resources.ts';

/** How far the resource is with the public, and its newest revision with the review. */
export interface ResourceState {
  status: ResourceStatus;
  reviewState: ReviewState;
}

export type ResourceStep = 'EDIT' | 'SUBMIT' | 'APPROVE' | 'REJECT' | 'TAKE_OFFLINE' | 'REVISE';

const isOpen = ({ reviewState }: ResourceState) => reviewState === 'DRAFT' || reviewState === 'REJECTED';
const isUnderReview = ({ reviewState }: ResourceState) => reviewState === 'PENDING_REVIEW';
const isPublished = ({ status }: ResourceState) => status === 'PUBLISHED';

const STEPS: Record<ResourceStep, [mayBegin: (state: ResourceState) => boolean, change: Partial<ResourceState>]> = {
  EDIT: [isOpen, {}],
  SUBMIT: [isOpen, { reviewState: 'PENDING_REVIEW' }],
  APPROVE: [isUnderReview, { reviewState: 'APPROVED', status: 'PUBLISHED' }],
  REJECT: [isUnderReview, { reviewState: 'REJECTED' }],
  TAKE_OFFLINE: [isPublished, { status: 'OFFLINE' }],
  // Of a new revision; the one before stays public until that is approved.
  REVISE: [(state) => isPublished(state) && state.reviewState === 'APPROVED', { reviewState: 'DRAFT' }],
};

/** The state after a step, or undefined when it can't be taken now. */
export function stateAfter(state: ResourceState, step: ResourceStep): ResourceState | undefined {
  const [mayBegin, change] = STEPS[step];
  return mayBegin(state) ? { ...state, ...change } : undefined;
}
