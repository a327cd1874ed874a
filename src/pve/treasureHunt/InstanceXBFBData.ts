import { splitList } from '../../core/splitList';
import type { Messages } from '../../generated/proto/messages';

/** Map of the current run, with the player's position. */
export class InstanceXBFBData {
  /** `curFloor`: the row that the player enters next, 0 without a run. `curIndex`: the player's column. */
  curFloor = 0;
  curIndex = 0;
  /** State of each cell by row and column; 0 if the player has not been there. */
  aryFb = new Map<number, Map<number, number>>();
  aryFbPass = new Map<number, boolean>();
  /** How many times the player has collected each buff. */
  aryFbBuff = new Map<number, number>();

  init({ floor, index, exinfos, buffs }: Messages['ProtoCampaign.CampaignExplorationFb']): this {
    this.curFloor = floor;
    this.curIndex = index;
    for (const id of splitList(buffs).map(Number)) this.aryFbBuff.set(id, (this.aryFbBuff.get(id) ?? 0) + 1);
    exinfos.forEach((text, row) => {
      this.aryFb.set(row + 1, new Map([...text].map((digit, column) => [column + 1, Number(digit)])));
      this.aryFbPass.set(row + 1, /[12]/.test(text));
    });
    return this;
  }

  isResolved(floor: number, column: number): boolean {
    return !!this.aryFb.get(floor)?.get(column);
  }
}
