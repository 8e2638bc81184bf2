import * as z from 'zod/mini';
import type { DutyTemplateMapping, PublicResourceFile, RevisionTexts } from '#console/contract/public-resources.ts';

export const RESOURCE_SLUG = /^r-[0-9a-f]{32}$/;

/** One that the teacher has marked or downloaded. */
const publicResourceEntry = z.object({
  resource: z.object({
    id: z.string(),
    slug: z.string().check(z.regex(RESOURCE_SLUG)),
    revision: z.object({ title: z.string(), summary: z.string(), revisionNo: z.number() }),
  }),
  bookmarked: z.boolean(),
  following: z.boolean(),
  /** There is a newer revision than the one she knows. */
  updateAvailable: z.boolean(),
  lastDeliveredAt: z.nullable(z.string()),
});
export type PublicResourceEntry = z.output<typeof publicResourceEntry>;

export const myPublicResources = z.object({
  saved: z.array(publicResourceEntry),
  recent: z.array(publicResourceEntry),
});
export type MyPublicResources = z.output<typeof myPublicResources>;

/** What a press on a resource's page changes; the other mark stays as it is. */
export const publicResourceMarks = z.object({
  bookmarked: z.optional(z.boolean()),
  following: z.optional(z.boolean()),
});
export type PublicResourceMarks = z.output<typeof publicResourceMarks>;

/** How somebody comes back signed in who wanted a document: the prompt that she met, and the document. */
export const resourceAuthReturn = z.object({ promptEventId: z.uuid(), fileId: z.uuid() });

export const publicResourceVisit = z.object({
  id: z.uuid(),
  /** A random id of the browser. */
  visitorId: z.uuid(),
  kind: z.enum(['DETAIL', 'PREVIEW', 'INTENT', 'AUTH_PROMPT']),
  resourceId: z.uuid(),
  fileId: z.optional(z.uuid()),
});
export type PublicResourceVisit = z.output<typeof publicResourceVisit>;

/** A resource as everybody sees it. Where it comes from is for the platform alone to know. */
export interface PublishedResource {
  id: string;
  slug: string;
  revision: Omit<RevisionTexts, 'sourceNote'> & {
    id: string;
    revisionNo: number;
    publishedAt: Date | null;
    toolTemplate: DutyTemplateMapping | null;
  };
  files: (Omit<PublicResourceFile, 'status'> & { size: number; alt: string })[];
}
