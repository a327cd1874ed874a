import { HeroData } from '../../hero/heroes/HeroData';

/** The heroes who guard a chapter that the player has passed. */
export class PlayerGroupItemData {
  constructor(
    /** Id of the chapter. */
    readonly nUID: number,
    readonly uids: readonly number[],
  ) {}

  /** Ids of the heroes, without those that the player no longer has. */
  get aryValidHeroID(): number[] {
    return this.uids.map((uid) => HeroData.HeroUidToId(uid)).filter((id) => id > 0);
  }

  get strength(): number {
    return HeroData.getTeamPower(this.aryValidHeroID.map(HeroData.getHeroById));
  }
}
