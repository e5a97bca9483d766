/**
 * What makes drawn fields work. A module that draws such a field adds its own here, so the behaviour is there
 * whenever the field is, and no later request can be lost in between.
 */
export const fieldMounts = new Set<(root: ParentNode) => void>();
