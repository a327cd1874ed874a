const PER_10000_TO_PERCENT = 100;

/**
 * Health of a monster or of one of its companions, from "npc,health[,soldiers,health of the soldiers]". Health values
 * are in hundredths of a percent.
 */
export class MonsterData {
  readonly NpcID: number;
  readonly HeroHPPer: number;
  readonly MinionsID: number;
  readonly MinionsHPPer: number;

  constructor(entry: string) {
    const [npc, health, soldiers = 0, soldierHealth = 0] = entry.split(',').map(Number);
    this.NpcID = npc;
    this.HeroHPPer = health / PER_10000_TO_PERCENT;
    this.MinionsID = soldiers;
    this.MinionsHPPer = soldierHealth / PER_10000_TO_PERCENT;
  }

  get HPPer(): number {
    return this.MinionsID ? (this.MinionsHPPer + this.HeroHPPer) / 2 : this.HeroHPPer;
  }
}
