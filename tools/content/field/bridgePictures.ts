import { createCanvas } from '@napi-rs/canvas';
import { join } from 'node:path';
import { seeded } from '../../../src/core/seeded';
import { COLORS } from '../draw/colors';
import { writeWhole } from '../files';
import type { Scenery } from './scenery';

// The pictures of the two bridges on the field map.

/** Pixels of worn earth at both ends of a bridge. */
const RAMP = 46;

/** The two pictures of bridges: from top to bottom, and from left to right. */
export const BRIDGES: Record<string, Scenery & { upright: boolean }> = {
  b1: { width: 205, height: 444, upright: true },
  b2: { width: 508, height: 205, upright: false },
};

/**
 * Paints a stone bridge that is wide enough for whole teams. The bridge is drawn from left to right; the upright one is
 * turned.
 */
export async function paintBridge(out: string, path: string, name: string): Promise<void> {
  const { width, height, upright } = BRIDGES[name];
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  const [roadLength, roadWidth] = upright ? [height, width - 50] : [width, height - 60];
  context.translate(width / 2, height / 2);
  if (upright) context.rotate(Math.PI / 2);
  const box = (x: number, y: number, boxWidth: number, boxHeight: number, fill: string, radius = 0) => {
    context.fillStyle = fill;
    context.beginPath();
    context.roundRect(x, y, boxWidth, boxHeight, radius);
    context.fill();
  };
  const left = -roadLength / 2 + 8 + RAMP;
  const top = -roadWidth / 2;
  const bridgeLength = roadLength - 16 - 2 * RAMP;
  // Worn earth at both ends.
  for (const end of [left + 20, left + bridgeLength - 20]) {
    context.save();
    context.translate(end, 0);
    context.scale(1, (roadWidth / 2 + 6) / (RAMP + 24));
    const wornEarth = context.createRadialGradient(0, 0, 20, 0, 0, RAMP + 24);
    wornEarth.addColorStop(0, 'rgba(222, 198, 146, 1)');
    wornEarth.addColorStop(0.6, 'rgba(214, 188, 134, .9)');
    wornEarth.addColorStop(1, 'rgba(205, 177, 122, 0)');
    context.fillStyle = wornEarth;
    context.fillRect(-RAMP - 24, -RAMP - 24, 2 * RAMP + 48, 2 * RAMP + 48);
    context.restore();
  }
  box(left + 6, top + 10, bridgeLength, roadWidth, 'rgba(24, 22, 44, .35)', 8);
  if (!upright) {
    // The side of the bridge above the water.
    box(left, top + roadWidth - 10, bridgeLength, 30, COLORS.ink, 6);
    box(left + 4, top + roadWidth - 6, bridgeLength - 8, 22, '#a8966f', 4);
    for (let x = left + 34; x < left + bridgeLength - 60; x += 74) box(x, top + roadWidth + 4, 44, 13, COLORS.ink, 6);
  }
  box(left, top, bridgeLength, roadWidth, COLORS.ink, 8);
  // The roadway has no edge at its ends, where the road continues.
  box(left - 3, top + 4, bridgeLength + 6, roadWidth - 8, '#cdbb93');
  // Paving stones.
  const random = seeded(7);
  for (let x = left; x < left + bridgeLength - 18; x += 17)
    for (let y = top + 20; y < top + roadWidth - 26; y += 13)
      box(
        x + (Math.round((y - top) / 13) % 2) * 6,
        y,
        14,
        10,
        ['#bda97f', '#d8c8a2', '#c6b48b'][Math.floor(random() * 3)],
        3,
      );
  // The walls at both sides, and posts at their ends.
  for (const y of [top + 2, top + roadWidth - 18]) {
    box(left, y, bridgeLength, 16, COLORS.ink, 5);
    for (let x = left + 4; x < left + bridgeLength - 10; x += 22) box(x, y + 3, 18, 10, '#e5dcc5', 3);
  }
  for (const x of [left - 4, left + bridgeLength - 18])
    for (const y of [top - 3, top + roadWidth - 21]) {
      box(x, y, 24, 24, COLORS.ink, 6);
      box(x + 4, y + 4, 16, 16, '#efe6d0', 4);
    }
  writeWhole(join(out, path), await canvas.encode('png'));
}
