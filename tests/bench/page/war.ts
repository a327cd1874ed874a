import { CityWarLogic } from '../../../src/citywar/CityWarLogic';
import { CityWarDialog } from '../../../src/citywar/war/CityWarDialog';
import { stage } from '../../../src/engine/Stage';
import { wait } from './scenes';

/** Both sides need so long to fill their lines. */
const FILLS = 15_000;
const LEADERS = 7;

/** Opens a war, with idle groups on its field too, and counts who fights and who waits. */
export async function open(city: number, idle: number): Promise<{ drawn: number; waiting: number }> {
  CityWarLogic.cityWarEnter(city);
  while (!CityWarDialog.inst?.parent) await wait(50);
  await wait(FILLS);
  const { com_battleField: field } = CityWarDialog.inst;
  const others = Array.from({ length: idle }, (_, i) => `${i + 1}|${1001 + (i % LEADERS)}|Idle ${i}`);
  field.guajiRefresh([], others);
  const { atkLines, defLines } = CityWarLogic.cityWarData!;
  const waiting = [...atkLines, ...defLines].reduce((sum, { num }) => sum + num, 0);
  return { drawn: field.groupDisUnits.size, waiting };
}

/** Lets frames pass one after the other, however slowly the machine shows them. */
export async function pass(frames: number): Promise<void> {
  for (let frame = 0; frame < frames; frame++) {
    stage.frame(1000 / 60);
    if (frame % 10 === 0) await wait(0);
  }
}
