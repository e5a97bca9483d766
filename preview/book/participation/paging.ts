const size = 30;

/** The rows from an offset on, and the offset of those after them. */
export const pageFrom = <Row>(rows: Row[], offset: string | undefined): { items: Row[]; next: number | null } => {
  const from = Math.max(0, Math.trunc(Number(offset)) || 0);
  return { items: rows.slice(from, from + size), next: from + size < rows.length ? from + size : null };
};
