import { expect, test } from 'vitest';
import { csvOf } from './csv.ts';

test('a spreadsheet adds up amounts below zero, runs no cell and reads accents', () => {
  const cells = ['-12.50', '-1+1', ' =A1', '@x', 'Zoë'];
  expect(csvOf([cells])).toBe('\uFEFF"-12.50","\'-1+1","\' =A1","\'@x","Zoë"\r\n');
});
