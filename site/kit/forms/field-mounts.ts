/**
 * Functions that bind drawn fields. A module with a special field adds its function here, so that the behaviour is
 * loaded together with the markup, and needs no later request that could fail.
 */
export const fieldMounts = new Set<(root: ParentNode) => void>();
