/** Loads the style sheet of the looks that members and pages can wear, on every page that shows one. */
import type { OpenRoom } from '../../kit/room.ts';
import looks from './profile-presentation.css?url';

export const openRoom: OpenRoom = () => ({ name: 'looks', sheets: [{ href: looks }] });
