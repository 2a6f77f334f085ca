import { expect, test } from 'vitest';
import { createScaleLineFramer } from './line-framer';
import { nextManualOverrideState, type QuantityBinding } from './quantity-binding';
import { isWeighableProduct } from './sale-units';
import { parseAndFxLine as andFx, parseOhausScoutLine as ohaus } from './scale-lines';
import { getScaleQuantity } from './scale-quantity';

test.each([
  ['ST,+00012.34  g', andFx, { grams: 12.34, stable: true }],
  ['us,-00012.34  g', andFx, { grams: -12.34, stable: false }],
  ['-     5.00  g', andFx, { grams: -5, stable: true }],
  ['OL,+00012.34  g', andFx, 'OVERLOAD'],
  ['-1220.5 g', andFx, 'OVERLOAD'],
  ['EC,E11', andFx, 'INVALID_COMMAND'],
  ['ST,+00012,34  g', andFx, 'INVALID_WEIGHT'],
  ['ST,+00012,-34  g', andFx, 'INVALID_WEIGHT'],
  ['1.234.5 g', ohaus, 'INVALID_WEIGHT'],
  ['2 12.5 g', ohaus, { grams: 12.5 }],
  ['   12.34 g ?\r\n', ohaus, { grams: 12.34, stable: false, raw: '   12.34 g ?' }],
  ['[0.5][0] lb', ohaus, { grams: 226.796185, sourceValue: 0.5, unit: 'lb', stable: true }],
  ['1.5 KG', ohaus, { grams: 1500, unit: 'KG' }],
  ['1500.01 g', ohaus, 'OVERLOAD'],
  ['Underload 3 g', ohaus, 'OVERLOAD'],
  ['ES', ohaus, 'INVALID_COMMAND'],
  ['12 grams', ohaus, 'INVALID_WEIGHT'],
  ['  ', ohaus, 'EMPTY'],
])('the line %j', (line, parse, reading) => {
  expect(parse(line)).toMatchObject(typeof reading === 'string' ? { code: reading } : { weight: reading });
});

test('lines are put together across chunks, and an endless one is refused and forgotten', () => {
  const framer = createScaleLineFramer();
  expect(['12.3 g\r\n4', '5.6 g\r', '\n \n'].map(framer.push)).toEqual([['12.3 g'], ['45.6 g'], []]);
  expect(framer.push(`${'1'.repeat(4096)}\r${'1'.repeat(4096)}`)).toHaveLength(1);
  expect(() => framer.push('1\r')).toThrow('frame exceeds');
  expect(framer.push('2 g\r3')).toEqual(['2 g']);
  expect(() => framer.push('\r'.repeat(65537))).toThrow('chunk exceeds');
  expect(framer.push('4 g\r')).toEqual(['4 g']);
});

test.each([
  ['12.346 g', 'grams', '12.35'],
  ['100 g', 'G', '100'],
  ['100 g', ' ounces ', '3.5274'],
  ['453.59237 g', 'lb', '1'],
  ['0.5 lb', 'kg', '0.5'],
  ['0.1 g', 'g', '0.1'],
  ['0.09 g', 'g', null],
  ['-5 g', 'g', null],
  ['12 g ?', 'g', null],
])('%j sold by %j is %s', (line, unit, formatted) => {
  const parsed = ohaus(line);
  const reading = parsed.ok ? parsed.weight : null;
  const quantity = formatted && { quantity: Number(formatted), formatted };
  expect(getScaleQuantity({ connection: 'connected', reading }, unit, true)).toEqual(quantity);
  expect(getScaleQuantity({ connection: 'disconnected', reading }, unit, false)).toBeNull();
});

test('only goods sold by grams, ounces or pounds are weighed', () => {
  const products = ['oz', 'kg', null].map((saleUnit) => ({ soldByWeight: true, saleUnit }));
  expect([...products, { soldByWeight: 'true', saleUnit: 'g' }].map(isWeighableProduct)).toEqual([
    true,
    false,
    false,
    false,
  ]);
});

test('a typed quantity outlasts a bump, and gives way to a load that stays moved', () => {
  let binding: QuantityBinding = { manualOverride: true, manualBaselineGrams: 10, changedSince: null };
  const resumes = (grams: number, now: number) => {
    const next = nextManualOverrideState(binding, grams, now);
    binding = next.state;
    return next.resume;
  };
  const steps = [resumes(10.6, 0), resumes(10.4, 700), resumes(9.5, 800), resumes(9.5, 1549), resumes(9.5, 1550)];
  expect(steps).toEqual([false, false, false, false, true]);
  expect(resumes(9.5, 1551)).toBe(true);

  binding = { manualOverride: true, manualBaselineGrams: null, changedSince: null };
  expect([resumes(50, 0), resumes(50, 9000)]).toEqual([false, false]);
});
