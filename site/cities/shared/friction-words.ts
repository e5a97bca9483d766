/** The choices of a pilot's friction report, for the page and the preview server. */

export const frictionCategories = ['message outside app', 'retyped information', 'unclear next step', 'other'] as const;

export const frictionStates = ['open', 'fix scheduled', 'resolved'] as const;
