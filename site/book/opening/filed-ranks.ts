/** The ranks that a member has filed and not yet seen celebrated. They are stored on the device. */
import { deviceStore } from '../../kit/sync/device-store.ts';

const filed = deviceStore<string[]>('kx-filed-rank', { is: (stored): stored is string[] => Array.isArray(stored) });

export const addFiledRanks = (member: string, ranks: readonly string[]): void => {
  if (ranks.length) filed.set(member, [...new Set([...(filed.get(member) ?? []), ...ranks])]);
};

/** Whether this rank still has to be celebrated. Lower ranks are celebrated with it. */
export const takeFiledRank = (member: string, rank: string): boolean => {
  const waits = filed.get(member)?.includes(rank) ?? false;
  if (waits) filed.remove(member);
  return waits;
};
