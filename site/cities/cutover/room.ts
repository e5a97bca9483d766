/**
 * Importing shows from the old calendar. The previewed plan stays until the site is reloaded or another member signs
 * in.
 */
import type { OpenRoom } from '../../kit/room.ts';
import { staffRoute } from '../shared/staff-tool.ts';
import type { CutoverState } from './cutover.ts';

export const openRoom: OpenRoom = (shell) => {
  let kept = { member: '', state: {} as CutoverState };
  const load = async () => {
    if (kept.member !== shell.userId()) kept = { member: shell.userId(), state: {} };
    return (await import('./cutover.ts')).cutoverTool(kept.state);
  };
  return { name: 'cutover', routes: [staffRoute(shell, 'work/staff/cutover', load)] };
};
