import { expect, test } from 'vitest';
import { focalCropToCssBox, focalCropToRect, normalizeFocalCrop, rectToFocalCrop } from './focalCrop.ts';

test.each([
  [undefined, { x: 500, y: 0, width: 3000, height: 3000 }],
  [
    { zoom: 2, focalX: 0, focalY: 0 },
    { x: 0, y: 0, width: 1500, height: 1500 },
  ],
  [
    { zoom: 2, focalX: 1, focalY: 1 },
    { x: 2500, y: 1500, width: 1500, height: 1500 },
  ],
])('the crop %o of a wide picture in a square frame stays inside the picture', (crop, rect) => {
  expect(focalCropToRect(4000, 3000, 1, crop)).toEqual(rect);
});

test('a selected part becomes the crop that shows it', () => {
  const rect = { x: 2500, y: 1500, width: 1500, height: 1500 };
  const crop = rectToFocalCrop(4000, 3000, 1, rect);
  expect(crop).toEqual({ focalX: 0.8125, focalY: 0.75, zoom: 2 });
  expect(focalCropToRect(4000, 3000, 1, crop)).toEqual(rect);
  const { width, left } = focalCropToCssBox(4000, 3000, 1);
  expect([parseFloat(width), parseFloat(left)]).toEqual([expect.closeTo(133.333), expect.closeTo(-16.667)]);
});

test('stored crops are brought into their range', () => {
  expect(normalizeFocalCrop({ focalX: 1.4, zoom: 0.2 })).toEqual({ focalX: 1, focalY: 0.5, zoom: 1 });
  expect(focalCropToRect(100, 100, 0).width).toBe(1);
});
