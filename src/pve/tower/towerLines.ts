import type { UiOf } from '../../engine/ui/UiComponent';
import { numberedName } from '../../core/numberedName';

export type TowerRow = UiOf<'Arena/tower_row'>;

/** Geometry in pixels: middle of a row, distance of two positions, height of a row, middle of a line. */
const ROW_CENTRE = 461;
const POSITION_DISTANCE = 160;
const ROW_HEIGHT = 92;
const LINE_Y = 38;

export const MAX_LINES = 8;

/** Horizontal place of a position in a layer with so many `positions`. */
export const positionX = (position: number, positions: number) =>
  ROW_CENTRE + (position - (positions + 1) / 2) * POSITION_DISTANCE;

/** Image of a line from a row to the one above. Lines count from 1. */
const lineOf = (row: TowerRow, line: number) => row.getChild(numberedName('img_line', line));

export const hideLine = (row: TowerRow, line: number) => void (lineOf(row, line).visible = false);

/** Draws a line between two horizontal places, and returns the attack button in its middle. */
export function drawLine(row: TowerRow, line: number, fromX: number, toX: number) {
  const lineImage = lineOf(row, line);
  lineImage.visible = true;
  const angle = (Math.atan2(toX - fromX, ROW_HEIGHT) * 180) / Math.PI;
  lineImage.setXY((fromX + toX) / 2, LINE_Y);
  lineImage.rotation = angle;
  const button = lineImage.getChild('btn_battle');
  // Keeps the button upright on a sloping line.
  button.rotation = -angle;
  return button;
}
