import { splitList } from '../../core/splitList';
import type { Messages } from '../../generated/proto/messages';

/** Whether the player has been in a cell of a row. Each cell has a digit, which is 1 or 2 if he has. */
export const isRowPassed = (digits: string): boolean => /[12]/.test(digits);

/** Map of the current run, with the player's position. */
export class InstanceXBFBData {
  /** `curFloor`: the row that the player enters next, 0 without a run. `curIndex`: the player's column. */
  curFloor = 0;
  curIndex = 0;
  /** State of each cell by row and column; 0 if the player has not been there. */
  aryFb = new Map<number, Map<number, number>>();
  /** Whether the player has passed a row. */
  aryFbPass = new Map<number, boolean>();
  /** How many times the player has collected each buff. */
  aryFbBuff = new Map<number, number>();

  /** Reads the server's map. `exinfos` has a text for each row, such as "00100", with the state of each cell. */
  init({ floor, index, exinfos, buffs }: Messages['ProtoCampaign.CampaignExplorationFb']): this {
    this.curFloor = floor;
    this.curIndex = index;
    for (const buff of splitList(buffs).map(Number)) this.aryFbBuff.set(buff, (this.aryFbBuff.get(buff) ?? 0) + 1);
    exinfos.forEach((digits, i) => {
      const row = i + 1;
      this.aryFb.set(row, new Map([...digits].map((digit, column) => [column + 1, Number(digit)])));
      this.aryFbPass.set(row, isRowPassed(digits));
    });
    return this;
  }

  /** Whether the player has been in a cell. */
  isResolved(floor: number, column: number): boolean {
    return !!this.aryFb.get(floor)?.get(column);
  }
}
