/**
 * Scene packs: each is a themed look for everything that a member can decorate. In every list of looks, a pack's option
 * has the pack's id as its value. The style sheets define what it looks like.
 */
import { sceneColors } from './scene-colors.ts';

/** The parts of a profile's look and of a sticker book's look that a pack gives a name to. */
export const sceneProfileFields = ['font', 'accent', 'background', 'frame', 'photo', 'banner'] as const;
// biome-ignore format: one list
export const sceneBookFields = ['cover', 'spine', 'placement', 'emblem', 'paper', 'view', 'spread', 'note', 'reveal'] as const;

// biome-ignore format: the three lines of a row
const columns = [
  'name', 'font', 'accent', 'background', 'frame', 'photo', 'banner',
  ...sceneBookFields,
  'collection', 'spreadShape', 'noteShape',
] as const;

/**
 * One text for each name in `columns`. `as const` keeps the names as literals, so the type grows
 * by itself when a column is added: today it has `name`, six profile fields, nine book fields and
 * three shape words, nineteen in all. The profile fields are written out a second time in
 * `columns`, while the book fields are spread in from `sceneBookFields`.
 */
type Cells = Record<(typeof columns)[number], string>;

/**
 * A row of the table with names instead of positions, plus three values that are not cells: `id`,
 * `color` and `rows`. Most cells are names to be read, such as `Haze Lilac`. The last three,
 * `collection`, `spreadShape` and `noteShape`, are lower-case words that packs can share:
 * `low-mass` and `service-panel` both have `slabs` as their `collection`. A profile or book field
 * can index a pack directly, because every name in `sceneProfileFields` and `sceneBookFields` is
 * also a column.
 */
export interface ScenePack extends Readonly<Cells> {
  /**
   * The row's key with `scene-` in front, so `soft-focus` becomes `scene-soft-focus`. This longer
   * form is what choices carry and what `scenePack` expects; the bare key is used only in the
   * table and in `inRows`.
   */
  readonly id: string;
  /**
   * Not a cell of the table: it comes from `sceneColors`, looked up by the full id. It is the
   * empty text when that map has no entry for the pack.
   */
  readonly color: string;
  /** The collection view shows stickers in rows. */
  readonly rows: boolean;
}

// biome-ignore format: one list
const inRows = [
  'feedback-burn', 'low-mass', 'concrete-echo', 'black-glass', 'trunk-rattle', 'service-panel', 'side-door', 'deck-check',
  'all-ages', 'late-slot', 'kx-tv-after-midnight', 'generator-set', 'burn-folder', 'tape-hiss', 'night-circuit',
];

// biome-ignore format: a table
const rows: readonly (readonly [key: string, ...string[]])[] = [
  ['soft-focus', 'Soft Focus', 'Cormorant Garamond', 'Haze Lilac', 'Dark Bloom', 'Negative Edge', 'Halo Rim', 'Haze Fade',
    'Frosted acrylic', 'Pearl', 'Frosted sleeve', 'Three-Ring Halo', 'Fog Stock', 'Soft Tiles', 'Soft Gallery', 'Soft Caption', 'Focus Pull',
    'mosaic', 'hero', 'frost'],
  ['feedback-burn', 'Feedback Burn', 'Rubik Glitch', 'Tube Orange', 'Standing Wave', 'Scorched Edge', 'Double Exposure', 'Broken Waveform',
    'Scorched grille', 'Tube Orange', 'Burnt print', 'Broken Waveform', 'Scope Trace', 'Noise Strip', 'Burnt Reel', 'Singed Print', 'Burn Through',
    'strip', 'film', 'print'],
  ['low-mass', 'Low Mass', 'Alfa Slab One', 'Cold Steel', 'Hammered Iron', 'Forged Bar', 'Cast Rim', 'Weld Seam',
    'Cast iron', 'Cold Steel', 'Bolted plate', 'Forged Weight', 'Mill Scale', 'Iron Slabs', 'Load Columns', 'Stamped Plate', 'Deadlift',
    'slabs', 'columns', 'metal'],
  ['desert-prism', 'Desert Prism', 'Righteous', 'Mesa Coral', 'Split Horizon', 'Prism Bands', 'Sun Disc', 'Heat Stripes',
    'Mesa sunset', 'Mesa Coral', 'Sun arch', 'Split Sun', 'Dune Stock', 'Dune Cascade', 'Prism Fan', 'Field Note', 'Split the Light',
    'cascade', 'prism', 'field'],
  ['concrete-echo', 'Concrete Echo', 'Syncopate', 'Wet Cement', 'Tower Block', 'Dimension Lines', 'Step Cut', 'Board Marks',
    'Poured concrete', 'Wet Cement', 'Cast recess', 'Three-Step Block', 'Drafting Film', 'Floor Plans', 'Site Plan', 'Title Block', 'Part the Slabs',
    'blueprint', 'blueprint', 'blueprint'],
  ['black-glass', 'Black Glass', 'Pirata One', 'Rosary Red', 'Leaded Window', 'Thorn Wire', 'Cameo Oval', 'Pointed Arches',
    'Leaded glass', 'Rosary Red', 'Lancet niche', 'Thorn Ring', 'Vesper Damask', 'Portrait Hall', 'Diptych', 'Black Vellum', 'Open the Window',
    'portrait', 'diptych', 'vellum'],
  ['trunk-rattle', 'Trunk Rattle', 'Bungee', 'Candy Gold', 'Speaker Mesh', 'Chrome Trim', 'Woofer Ring', 'Level Meters',
    'Speaker box', 'Candy Gold', 'Chrome plate', 'Twin Woofers', 'Trunk Carpet', 'Twelve-Inch Stack', 'Left and Right', 'Gold Label', 'Bass Drop',
    'records', 'channels', 'label'],
  ['overclock', 'Overclock', 'Pixelify Sans', 'Hyper Cyan', 'Pixel Bloom', 'Stair-Step Pixels', 'Dropped Shadow', 'Torn Scanlines',
    'Pixel glitch', 'Hyper Cyan', 'Pop-up window', 'Three Pixels', 'Dither Field', 'Open Windows', 'Window Pile', 'Browser Tab', 'Shatter the Tiles',
    'windows', 'windows', 'tab'],
  ['candy-shell', 'Candy Shell', 'DM Sans', 'Cherry Red', 'Cherry Lacquer', 'Cream Piping', 'Enamel Ring', 'Racing Stripes',
    'Gloss enamel', 'Cream', 'Corner tabs', 'Enamel Star', 'Warm Insert', 'Enamel Tiles', 'Gloss Two-Up', 'Candy Tape', 'Candy Snap',
    'tiles', 'duo', 'tape'],
  ['service-panel', 'Service Panel', 'Share Tech Mono', 'Warning Yellow', 'Tread Plate', 'Hazard Tape', 'Access Hatch', 'Caution Band',
    'Breaker door', 'Warning Yellow', 'Inspection port', 'Panel Latch', 'Maintenance Log', 'Breaker Rows', 'Equipment Bay', 'Lockout Tag', 'Open the Hatch',
    'slabs', 'equipment', 'tag'],
  ['side-door', 'Side Door', 'Permanent Marker', 'Porch Light', 'Stapled Plywood', 'Masking Tape', 'Porch Glow', 'Brick Alley',
    'Alley door', 'Porch Light', 'Taped to the door', 'Porch Bulb', 'Plywood Sheet', 'Flyer Pole', 'Alley Wall', 'Masking Tape', 'Rip the Flyer',
    'flyer', 'wall', 'tape'],
  ['deck-check', 'Deck Check', 'Bangers', 'Wheel Green', 'Grip Tape', 'Maple Plies', 'Four Bolts', 'Board Slide',
    'Grip and maple', 'Wheel Green', 'Slapped on', 'Four Bolts', 'Maple Ply', 'Board Rack', 'Deck Wall', 'Paint Pen', 'Kickflip',
    'racks', 'columns', 'paint'],
  ['all-ages', 'All Ages', 'Bangers', 'Wristband Teal', 'Gym Floor', 'Ticket Perforation', 'Hand Stamp', 'Bunting',
    'Gym floor', 'Wristband Teal', 'Under the wristband', 'Punched Star', 'Sign-In Sheet', 'Tickets by Year', 'Stub Collection', 'Door Ticket', 'Snap the Wristband',
    'ticket', 'stubs', 'ticket'],
  ['flash-test', 'Flash Test', 'Share Tech Mono', 'Safelight Red', 'Gaffer Marks', 'Viewfinder', 'Focus Brackets', 'Light Leak',
    'Camera body', 'Safelight Red', 'Slide mount', 'Aperture', 'Darkroom Proof', 'Contact Prints', 'Negative Strip', 'Lab Label', 'Shutter Release',
    'contact', 'film', 'label'],
  ['merch-table', 'Merch Table', 'Alfa Slab One', 'Process Magenta', 'Silkscreen Mesh', 'Hem Stitch', 'Ink Pull', 'Registration Marks',
    'Folded tee', 'Process Magenta', 'Hang tag', 'Squeegee', 'Test Print', 'Merch Bins', 'Front and Back', 'Price Tag', 'Pull the Ink',
    'bins', 'duo', 'tag'],
  ['late-slot', 'Late Slot · Night Dial', 'Righteous', 'Dial Amber', 'Tuning Scale', 'Bakelite Shell', 'Tuning Ring', 'Needle Sweep',
    'Bakelite radio', 'Dial Amber', 'Dial window', 'Radio Antenna', 'Station Log', 'Broadcast Years', 'Set Times', 'Request Slip', 'Tune In',
    'broadcast', 'sets', 'radio'],
  ['kx-tv-after-midnight', 'K.X TV After Midnight', 'VT323', 'Test-Card Violet', 'Sign-Off Card', 'Tube Bezel', 'Curved Screen', 'Color Bars',
    'Sign-off tape', 'Test-Card Violet', 'On the air', 'K.X TV Mark', 'Scanline Stock', 'Episode Guide', 'Storyboard', 'Closed Caption', 'Signal On',
    'episodes', 'storyboard', 'caption'],
  ['generator-set', 'Generator Set', 'Saira Stencil One', 'Cord Orange', 'Tarp Weave', 'Extension Cord', 'Work Lamp', 'Stencil Chevrons',
    'Road generator', 'Cord Orange', 'Strapped down', 'Three-Prong Plug', 'Tarp Sheet', 'Cargo List', 'Load-In Plan', 'Stencil Paint', 'Work Light On',
    'cargo', 'equipment', 'paint'],
  ['burn-folder', 'Burn Folder', 'Permanent Marker', 'Disc Iris', 'Disc Shimmer', 'Jewel Case', 'Disc Hub', 'Laser Track',
    'Jewel case', 'Disc Iris', 'Disc sleeve', 'Disc Center', 'Inlay Card', 'Burn List', 'Around the Disc', 'Marker Scrawl', 'Eject the Disc',
    'tracks', 'disc', 'marker'],
  ['patch-jacket', 'Patch Jacket', 'Rubik Dirt', 'Bleach Spot', 'Black Denim', 'Whip Stitch', 'Sewn Patch', 'Stud Row',
    'Denim jacket', 'Bleach Spot', 'Sewn on', 'Cross-Stitch Patch', 'Black Denim', 'Patch Quilt', 'Back Panel', 'Stitched Label', 'Rip the Stitches',
    'quilt', 'patches', 'stitched'],
  ['pin-spell', 'Pin Spell', 'Quicksand', 'Bead Periwinkle', 'Letter-Bead String', 'Safety-Pin Edge', 'Flat Bead Rim', 'Pinned Bead Strand',
    'Pinned canvas', 'Bead Periwinkle', 'Safety-Pin Clip', '< 3 K X Safety Pin', 'Bead Card Stock', 'Bead Tray', 'Pinboard Spread', 'Letter-Bead Tag', 'Unpin the Sticker',
    'beads', 'pinboard', 'bead'],
  ['quarter-run', 'Quarter Run', 'Pixelify Sans', 'Extra-Life Green', 'Star Field', 'Maze Wall', 'Player Select', 'Invader Row',
    'Arcade cabinet', 'Extra-Life Green', 'Player one', 'Arcade Joystick', 'Star Field', 'Stage Select', 'Save Slots', 'High Score', 'Insert Cartridge',
    'arcade', 'saves', 'score'],
  ['tape-hiss', 'Tape Hiss', 'Special Elite', 'Ferric Tan', 'Ferric Bands', 'Cassette Shell', 'Tape Window', 'J-Card Stripes',
    'Mixtape shell', 'Ferric Tan', 'J-card', 'Mini Cassette', 'Ruled J-Card', 'Track List', 'Side A, Side B', 'Tape Label', 'Press Eject',
    'tracks', 'sides', 'cassette'],
  ['buddy-exe', 'Buddy.exe', 'Fredoka', 'Jelly Mint', 'Desktop Hills', 'Window Border', 'Pocket Screen', 'Loading Bar',
    'Jelly plastic', 'Jelly Mint', 'Pet screen', 'Pocket Pet Keychain', 'Sky Wallpaper', 'Desktop Icons', 'My Desktop', 'Jelly Bubble', 'Hatch the Egg',
    'desktop', 'desktop', 'jelly'],
  ['night-circuit', 'Night Circuit', 'VT323', 'Phosphor', 'Circuit Traces', 'Fiber Glow', 'Chip Socket', 'Data Rain',
    'Black circuit board', 'Phosphor', 'Chip socket', 'Fiber Optic Chip', 'Phosphor Grid', 'Terminal Listing', 'Circuit Map', 'Command Line', 'Boot the Chip',
    'terminal', 'circuit', 'terminal'],
  ['kx-tv-static', 'K.X TV Static', 'Cutive Mono', 'Arc Blue', 'Live Interference', 'High-Voltage Bezel', 'Electron Tube', 'Signal Trace',
    'Live CRT Housing', 'Arc Blue', 'Test Screen', 'K.X TV Pilot Tube', 'Calibration Paper', 'Signal Bank', 'Broadcast Wall', 'Transmission Log', 'Signal Lock',
    'signal-bank', 'broadcast-wall', 'signal-log'],
  ['fight-club', 'Fight Club', 'Anton', 'Soap Pink', 'Bout Poster', 'Ring Ropes', 'Pressed Soap', 'Tale of the Tape',
    'Bout poster', 'Soap Pink', 'Hand wraps', 'Pressed Soap', 'Ring Canvas', 'Bout Board', 'Match Card', 'Carbon Slip', 'Knockout',
    'bout-board', 'match-card', 'carbon-slip'],
];

/**
 * Pairs cells with columns by position alone. In the first row `cells[0]` is `Soft Focus` for
 * `name`, `cells[7]` is `Frosted acrylic` for `cover` and `cells[18]` is `frost` for `noteShape`.
 * A row therefore needs its key and then nineteen texts in the order of `columns`; one left out
 * moves all later cells a column forward and leaves `noteShape` undefined. The compiler does not
 * notice, because the row type accepts any number of texts and the result is cast. The cells are
 * spread last, so a column called `id`, `color` or `rows` would replace the value set above it.
 */
export const scenePacks: readonly ScenePack[] = rows.map(([key, ...cells]) =>
  Object.freeze({
    id: `scene-${key}`,
    color: sceneColors.get(`scene-${key}`) ?? '',
    rows: inRows.includes(key),
    ...(Object.fromEntries(columns.map((column, index) => [column, cells[index]])) as Cells),
  }),
);

/**
 * Built once when the module loads, so a lookup does not search the list. Ids have to be unique:
 * for a repeated key the map would keep the later pack, while `scenePacks` and the choices made
 * from it would still hold both. The values are the same frozen objects as in the list.
 */
const packs = new Map(scenePacks.map((pack) => [pack.id, pack]));

/**
 * Takes the full id: `scene-soft-focus` finds a pack, `soft-focus` does not. Any other text gives
 * undefined, also one like `constructor`, since a Map does not look at inherited properties.
 * Callers can pass a stored value without testing first whether it belongs to a pack, but must
 * handle the missing result.
 */
export const scenePack = (id: string): ScenePack | undefined => packs.get(id);

/**
 * An option made from a pack, as `sceneProfileChoices` returns it. The book's counterpart,
 * `sceneBookChoices`, has no such objects: it gives plain names by pack id, without the `admin`
 * mark.
 */
export interface ScenePackChoice {
  /**
   * The pack's id, whichever field the option is for. The same value thus stands for a font in one
   * list and for a banner in another, and means nothing without its field.
   */
  value: string;
  /**
   * The pack's own name for the part, such as `Halo Rim` for `photo`. For `font` the pack's name
   * goes in front, because packs can share a font: `Deck Check / Bangers` and `All Ages / Bangers`
   * would otherwise read the same.
   */
  label: string;
  /**
   * The type allows no other value, so a pack's option cannot be built without this mark.
   */
  admin: true;
  /**
   * Equal to `value` here. It tells that an option belongs to a pack, and to which, without taking
   * the value's text apart.
   */
  pack: string;
}

/** The option of each pack for one part of a profile's look. Not everyone may choose these. */
export const sceneProfileChoices = (field: (typeof sceneProfileFields)[number]): ScenePackChoice[] =>
  scenePacks.map((pack) => ({
    value: pack.id,
    label: field === 'font' ? `${pack.name} / ${pack.font}` : pack[field],
    admin: true,
    pack: pack.id,
  }));

/** The name that each pack gives to one part of a sticker book's look, by the pack's id. */
export const sceneBookChoices = (field: (typeof sceneBookFields)[number]): Record<string, string> =>
  Object.fromEntries(scenePacks.map((pack) => [pack.id, pack[field]]));
