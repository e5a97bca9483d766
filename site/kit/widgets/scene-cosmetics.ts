/**
 * Scene packs: one themed look each, that runs through everything a member decorates. A pack's id is
 * the value of its option in every list of looks; what the value looks like stands in the style sheets.
 */

export interface ScenePack {
  readonly id: string;
  readonly name: string;
  /** Its typeface. */
  readonly font: string;
  readonly color: string;
  /** What the pack calls its part of the look. */
  readonly accent: string;
  readonly background: string;
  readonly frame: string;
  readonly photo: string;
  readonly banner: string;
}

const columns = ['name', 'font', 'accent', 'color', 'background', 'frame', 'photo', 'banner'] as const;

// biome-ignore format: a table
const rows: readonly (readonly [key: string, ...string[]])[] = [
  ['soft-focus', 'Soft Focus', 'Cormorant Garamond', 'Haze Lilac', '#B8AFE8', 'Dark Bloom', 'Negative Edge', 'Halo Rim', 'Haze Fade'],
  ['feedback-burn', 'Feedback Burn', 'Rubik Glitch', 'Tube Orange', '#FF8A4C', 'Standing Wave', 'Scorched Edge', 'Double Exposure', 'Broken Waveform'],
  ['low-mass', 'Low Mass', 'Alfa Slab One', 'Cold Steel', '#A9B7C2', 'Hammered Iron', 'Forged Bar', 'Cast Rim', 'Weld Seam'],
  ['desert-prism', 'Desert Prism', 'Righteous', 'Mesa Coral', '#FF9E7A', 'Split Horizon', 'Prism Bands', 'Sun Disc', 'Heat Stripes'],
  ['concrete-echo', 'Concrete Echo', 'Syncopate', 'Wet Cement', '#C3C4BC', 'Tower Block', 'Dimension Lines', 'Step Cut', 'Board Marks'],
  ['black-glass', 'Black Glass', 'Pirata One', 'Rosary Red', '#E8637F', 'Leaded Window', 'Thorn Wire', 'Cameo Oval', 'Pointed Arches'],
  ['trunk-rattle', 'Trunk Rattle', 'Bungee', 'Candy Gold', '#F2C14E', 'Speaker Mesh', 'Chrome Trim', 'Woofer Ring', 'Level Meters'],
  ['overclock', 'Overclock', 'Pixelify Sans', 'Hyper Cyan', '#4DE8F4', 'Pixel Bloom', 'Stair-Step Pixels', 'Dropped Shadow', 'Torn Scanlines'],
  ['candy-shell', 'Candy Shell', 'DM Sans', 'Cherry Red', '#F98394', 'Cherry Lacquer', 'Cream Piping', 'Enamel Ring', 'Racing Stripes'],
  ['service-panel', 'Service Panel', 'Share Tech Mono', 'Warning Yellow', '#FFD43B', 'Tread Plate', 'Hazard Tape', 'Access Hatch', 'Caution Band'],
  ['side-door', 'Side Door', 'Permanent Marker', 'Porch Light', '#FFE3A1', 'Stapled Plywood', 'Masking Tape', 'Porch Glow', 'Brick Alley'],
  ['deck-check', 'Deck Check', 'Bangers', 'Wheel Green', '#7FDB8A', 'Grip Tape', 'Maple Plies', 'Four Bolts', 'Board Slide'],
  ['all-ages', 'All Ages', 'Bangers', 'Wristband Teal', '#5FD6C2', 'Gym Floor', 'Ticket Perforation', 'Hand Stamp', 'Bunting'],
  ['flash-test', 'Flash Test', 'Share Tech Mono', 'Safelight Red', '#FF6B5E', 'Gaffer Marks', 'Viewfinder', 'Focus Brackets', 'Light Leak'],
  ['merch-table', 'Merch Table', 'Alfa Slab One', 'Process Magenta', '#EE82D8', 'Silkscreen Mesh', 'Hem Stitch', 'Ink Pull', 'Registration Marks'],
  ['late-slot', 'Late Slot · Night Dial', 'Righteous', 'Dial Amber', '#FFB347', 'Tuning Scale', 'Bakelite Shell', 'Tuning Ring', 'Needle Sweep'],
  ['kx-tv-after-midnight', 'K.X TV After Midnight', 'VT323', 'Test-Card Violet', '#B98CFF', 'Sign-Off Card', 'Tube Bezel', 'Curved Screen', 'Colour Bars'],
  ['generator-set', 'Generator Set', 'Saira Stencil One', 'Cord Orange', '#FF7033', 'Tarp Weave', 'Extension Cord', 'Work Lamp', 'Stencil Chevrons'],
  ['burn-folder', 'Burn Folder', 'Permanent Marker', 'Disc Iris', '#9FD8FF', 'Disc Shimmer', 'Jewel Case', 'Disc Hub', 'Laser Track'],
  ['patch-jacket', 'Patch Jacket', 'Rubik Dirt', 'Bleach Spot', '#E9C9A8', 'Black Denim', 'Whip Stitch', 'Sewn Patch', 'Stud Row'],
  ['pin-spell', 'Pin Spell', 'Quicksand', 'Bead Periwinkle', '#7585FF', 'Letter-Bead String', 'Safety-Pin Edge', 'Flat Bead Rim', 'Pinned Bead Strand'],
  ['quarter-run', 'Quarter Run', 'Pixelify Sans', 'Extra-Life Green', '#5FDB6C', 'Star Field', 'Maze Wall', 'Player Select', 'Invader Row'],
  ['tape-hiss', 'Tape Hiss', 'Special Elite', 'Ferric Tan', '#D6A574', 'Ferric Bands', 'Cassette Shell', 'Tape Window', 'J-Card Stripes'],
  ['buddy-exe', 'Buddy.exe', 'Fredoka', 'Jelly Mint', '#8DF0CE', 'Desktop Hills', 'Window Border', 'Pocket Screen', 'Loading Bar'],
  ['night-circuit', 'Night Circuit', 'VT323', 'Phosphor', '#45DC8E', 'Circuit Traces', 'Fiber Glow', 'Chip Socket', 'Data Rain'],
  ['kx-tv-static', 'K.X TV Static', 'Cutive Mono', 'Arc Blue', '#75ABFF', 'Live Interference', 'High-Voltage Bezel', 'Electron Tube', 'Signal Trace'],
  ['fight-club', 'Fight Club', 'Anton', 'Soap Pink', '#FFB0C4', 'Bout Poster', 'Ring Ropes', 'Pressed Soap', 'Tale of the Tape'],
];

export const scenePacks: readonly ScenePack[] = rows.map(([key, ...cells]) => ({
  id: `scene-${key}`,
  ...(Object.fromEntries(columns.map((column, index) => [column, cells[index]])) as Omit<ScenePack, 'id'>),
}));

const packs = new Map(scenePacks.map((pack) => [pack.id, pack]));

export const scenePack = (id: string): ScenePack | undefined => packs.get(id);

export interface ScenePackChoice {
  value: string;
  label: string;
  admin: true;
  pack: string;
}

/** One restricted option per pack, for one part of a look. */
export const sceneProfileChoices = (
  field: 'font' | 'accent' | 'background' | 'frame' | 'photo' | 'banner',
): ScenePackChoice[] =>
  scenePacks.map((pack) => ({
    value: pack.id,
    label: field === 'font' ? `${pack.name} / ${pack.font}` : pack[field],
    admin: true,
    pack: pack.id,
  }));
