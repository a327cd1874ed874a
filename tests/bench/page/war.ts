import { CityWarLogic } from '../../../src/citywar/CityWarLogic';
import { CityWarDialog } from '../../../src/citywar/war/CityWarDialog';
import { wait } from './scenes';

/** Time in which both sides fill their battle lines. */
const FILL_MS = 15_000;
const LEADERS = 7;

/**
 * Opens a city war and adds idle troop groups to its battlefield. Returns how many groups are drawn, and how many wait
 * for a place in the battle lines.
 */
export async function open(city: number, idle: number): Promise<{ drawn: number; waiting: number }> {
  CityWarLogic.cityWarEnter(city);
  while (!CityWarDialog.inst?.parent) await wait(50);
  await wait(FILL_MS);
  const { com_battleField: field } = CityWarDialog.inst;
  const others = Array.from({ length: idle }, (_, i) => `${i + 1}|${1001 + (i % LEADERS)}|Idle ${i}`);
  field.guajiRefresh([], others);
  const { atkLines, defLines } = CityWarLogic.cityWarData!;
  const waiting = [...atkLines, ...defLines].reduce((sum, { num }) => sum + num, 0);
  return { drawn: field.groupDisUnits.size, waiting };
}
