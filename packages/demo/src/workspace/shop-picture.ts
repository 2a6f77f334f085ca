/*
 * Draws a simple shop front as SVG text, in the colours and with the name of the business type,
 * and returns it as one string that an image can use as its source.
 */
import { DEMO_BUSINESS_NAMES, type DemoBusinessType } from '@brivel/core';

/**
 * Indexed directly by business type, so a new type needs its own three colours.
 */
const TONES = {
  cannabis: { sky: '#e3f1e7', wall: '#4f8c68', trim: '#24523a' },
  restaurant: { sky: '#fbe9e2', wall: '#c8553d', trim: '#7d2a1b' },
} as const;

/** A shop front as a data address, since the demo can load no picture from anywhere. */
export function shopPicture(businessType: DemoBusinessType): string {
  const { sky, wall, trim } = TONES[businessType];
  // Later shapes cover earlier ones: the sign overlaps the top of the wall, and the name must come
  // last to stay readable.
  const markup = [
    '<svg xmlns="http://www.w3.org/2000/svg" width="600" height="360" viewBox="0 0 600 360">',
    `<rect width="600" height="360" fill="${sky}"/>`,
    `<rect x="70" y="120" width="460" height="210" fill="${wall}"/>`,
    `<rect x="50" y="50" width="500" height="90" rx="12" fill="${trim}"/>`,
    `<path d="M100 175h130v100H100zM370 175h130v100H370z" fill="${sky}"/>`,
    `<path d="M260 175h80v155h-80zM0 330h600v30H0z" fill="${trim}"/>`,
    '<text x="300" y="110" text-anchor="middle" font-family="sans-serif" font-size="42" fill="#fff">',
    DEMO_BUSINESS_NAMES[businessType],
    '</text></svg>',
  ].join('');
  // Encoding is needed for the colours above all: a bare "#" would begin a fragment and cut the
  // picture off there.
  return `data:image/svg+xml;charset=utf-8,${encodeURIComponent(markup)}`;
}
