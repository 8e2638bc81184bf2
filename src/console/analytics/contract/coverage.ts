/** How much of a window was collected: all of it, a part, or nothing yet. */
export type Coverage = 'COMPLETE' | 'PARTIAL' | 'COLLECTING';
