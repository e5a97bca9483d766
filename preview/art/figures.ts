/** People and what they play, as flat shapes: a hundred units tall, with their feet on the ground. */
import { between, block, type Chance, dot, marks, oval, pairs, shape, stroke, turned } from './drawing.ts';
import type { Point } from './letters.ts';

/**
 * `currentColor` lets whoever places the figure choose its colour from outside.
 */
export const limb = (points: Point[], width: number): string => stroke(points, width, 'stroke="currentColor"');

/**
 * Both arms start at the shoulders, 11 units either side of the middle and 80 high. Each list goes
 * on from there with the elbow and then the hand, as x, y, x, y.
 */
const arms = (left: number[], right: number[]): string =>
  limb(pairs(-11, 80, ...left), 5.4) + limb(pairs(11, 80, ...right), 5.4);

/**
 * `neck` is how far to the side the neck ends. The right hand stops 7 units before it, so
 * `guitar(30)` puts that hand at 23 and the longer `guitar(38)` at 31.
 */
const guitar = (neck: number): string =>
  arms([-19, 66, -5, 57], [21, 68, neck - 7, 70]) +
  limb(pairs(-4, 54, neck, 74), 2.6) +
  oval(-4, 54, 10.5, 7.6, turned(25, -4, 54)) +
  dot(neck, 74, 2.8);

/**
 * These strings are built once, when the module loads, and hold no random parts, so `person` can
 * reuse them for each figure.
 */
const holding = {
  guitar: guitar(30),
  bass: guitar(38),
  mic:
    arms([-17, 70, 6, 82], [20, 74, 12, 84]) +
    limb(pairs(17, 1, 17, 78, 8, 87), 1.3) +
    limb(pairs(10, 0.5, 24, 0.5), 1.6) +
    dot(8, 87, 2.3),
  keys:
    arms([-14, 64, 4, 56], [17, 64, 22, 56]) +
    limb(pairs(-8, 53, 40, 53), 4) +
    limb(pairs(-2, 52, 34, 2), 1.8) +
    limb(pairs(34, 52, -2, 2), 1.8),
  horn:
    arms([-13, 70, 10, 85], [17, 70, 14, 84]) +
    limb(pairs(6, 89, 27, 86), 2.2) +
    shape(pairs(25, 88, 34, 94, 34, 78, 25, 85)),
};

export type Holds = keyof typeof holding;

const hair = [
  dot(1, 93.5, 7.4),
  shape(pairs(-7, 96, 0, 101, 8, 96, 9, 80, 5, 84, -5, 84, -9, 79)),
  dot(1, 94, 7) + dot(-2, 101, 3.6),
  block(-9, 95, 20, 2.2) + block(-5, 96, 12, 7),
];

const body =
  shape(pairs(-11, 80, 0, 84, 11, 80, 9, 60, 8.5, 44, -8.5, 44, -9, 60)) +
  oval(1, 92, 5.6, 7.2) +
  limb(pairs(0, 82, 1, 88), 5);

/** Places a figure with its feet at a point. It can lean, or face the other way. */
const standing = (x: number, y: number, tall: number, figure: string, lean = 0, way = 1): string => {
  // Figures are drawn with y pointing up, so the matrix below turns y over. With `tall` 50 the
  // size is 0.5, and a lean of 5 moves the top of the head 2.5 to the side while the feet stay
  // put.
  const size = tall / 100;
  return `<g transform="matrix(${way * size} 0 ${(lean * size) / 100} ${-size} ${x} ${y})">${figure}</g>`;
};

export const person = (x: number, y: number, tall: number, holds: Holds, random: Chance): string => {
  // `side` is -1 for the first leg and 1 for the second, which mirrors hip, knee and foot about
  // the middle.
  const legs = marks(2, (leg) => {
    const side = leg * 2 - 1;
    return limb(pairs(side * 6, 47, side * between(random, 8, 14), 24, side * between(random, 8, 17), 1), 9);
  });
  // Later parts cover earlier ones: the body hides the tops of the legs, and what the figure holds
  // lies in front. Moving a call of `random` changes every picture drawn from the same seed.
  const figure = legs + body + hair[Math.floor(random() * hair.length)] + holding[holds];
  return standing(x, y, tall, figure, between(random, -5, 5), random() < 0.5 ? -1 : 1);
};

export const drummer = (x: number, y: number, tall: number, random: Chance): string => {
  const cymbal = (px: number, py: number, turn: number): string =>
    limb(pairs(px, 0, px, py), 1.3) + oval(px, py, 16, 2.4, turned(turn, px, py));
  // The hand lands at a random spot outside the elbow, and the stick goes on from there, 20 units
  // further out.
  const arm = (side: number): string => {
    const px = side * between(random, 20, 27);
    const py = between(random, 58, 84);
    return (
      limb(pairs(side * 11, 67, side * 23, 50, px, py), 6) +
      limb(pairs(px, py, px + side * 20, py + between(random, -4, 14)), 1.4)
    );
  };
  // The drums are added after the torso and arms, so that they hide the seated lower half, which
  // has no legs.
  const drums = dot(0, 19, 21) + block(-39, 23, 24, 19) + block(15, 23, 24, 19);
  const torso = shape(pairs(-14, 69, 0, 73, 14, 69, 10, 25, -10, 25)) + limb(pairs(0, 76, 0, 66), 6);
  const cymbals = cymbal(-48, 62, 9) + cymbal(46, 66, -11) + cymbal(-34, 49, 0);
  return standing(x, y, tall, oval(0, 82, 6.6, 8.6) + torso + arm(-1) + arm(1) + drums + cymbals);
};
