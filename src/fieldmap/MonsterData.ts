const WHOLE = 100;

/** The health of a monster or of one of its companions: "npc,health[,soldiers,their health]", per 10000. */
export class MonsterData {
  readonly NpcID: number;
  readonly HeroHPPer: number;
  readonly MinionsID: number;
  readonly MinionsHPPer: number;

  constructor(entry: string) {
    const [npc, health, soldiers = 0, theirs = 0] = entry.split(',').map(Number);
    this.NpcID = npc;
    this.HeroHPPer = health / WHOLE;
    this.MinionsID = soldiers;
    this.MinionsHPPer = theirs / WHOLE;
  }

  get HPPer(): number {
    return this.MinionsID ? (this.MinionsHPPer + this.HeroHPPer) / 2 : this.HeroHPPer;
  }
}
