/** Sixteen bars that follow from a name, as a WAV file: what the stand-in players play. */
import { chance } from '../../art/drawing.ts';

const rate = 11_025;
const step = Math.round(rate / 4);
const steps = 128;
/** Minor pentatonic, in semitones. */
const scale = [0, 3, 5, 7, 10, 12];
const changes = [0, 0, -4, -2];

export const tune = (seed: number): Uint8Array => {
  const random = chance(seed);
  const root = 110 * 2 ** (Math.floor(random() * 7) / 12);
  const riff = Array.from({ length: 16 }, () => scale[Math.floor(random() * scale.length)] ?? 0);
  const sound = Buffer.alloc(steps * step);
  for (let at = 0; at < sound.length; at++) {
    const beat = Math.floor(at / step);
    const time = (at % step) / rate;
    const pluck = (semitones: number, fade: number) =>
      Math.sin(2 * Math.PI * root * 2 ** (semitones / 12) * time) * Math.exp(-fade * time);
    const bass = pluck(changes[(beat >> 3) % changes.length] ?? 0, 14);
    const lead = pluck(12 + (riff[beat % riff.length] ?? 0), 16);
    const hat = beat % 2 ? (random() - 0.5) * Math.exp(-70 * time) : 0;
    sound[at] = 128 + Math.round(26 * bass + 20 * lead + 14 * hat);
  }
  const head = Buffer.from('RIFF....WAVEfmt ....................data....');
  // The header's numbers by position: sizes, then one channel of plain samples, one byte each.
  const words = { 4: 36 + sound.length, 16: 16, 20: 0x1_0001, 24: rate, 28: rate, 32: 0x8_0001, 40: sound.length };
  for (const [at, word] of Object.entries(words)) head.writeUInt32LE(word, Number(at));
  return Buffer.concat([head, sound]);
};
