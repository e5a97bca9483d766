/** The looks that members and pages dress in: one style sheet, for every page that shows a dressed card. */
import type { OpenRoom } from '../../kit/room.ts';
import looks from './profile-presentation.css?url';

export const openRoom: OpenRoom = () => ({ name: 'looks', sheets: [{ href: looks }] });
