/** What members decide about their account: who sees what, whom they shut out, and leaving. */

export interface Block {
  account: string;
  blocked: string;
}

export const preferenceStores = () => ({
  /** By who blocks and who is blocked. */
  blocks: new Map<string, Block>(),
});
