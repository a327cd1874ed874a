import { splitList } from '../../core/splitList';
import type { Messages } from '../../generated/proto/messages';

/** The map of a run, with the party on it. */
export class InstanceXBFBData {
  /** The row in front of the party, 0 without a run; and its column. */
  curFloor = 0;
  curIndex = 0;
  /** By row and column: 0 where the party has not been. */
  aryFb = new Map<number, Map<number, number>>();
  aryFbPass = new Map<number, boolean>();
  /** How often each buff is held. */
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
