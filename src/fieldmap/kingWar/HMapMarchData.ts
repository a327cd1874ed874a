import { HeroData } from '../../hero/heroes/HeroData';
import type { Messages } from '../../generated/proto/messages';
import type { MarchingClass } from '../marches/MarchingClass';
import { getMarchingDataByUid } from '../marches/marchIndex';

/**
 * A team of the player in the king war. Has the same members as a troop group, so that the list of teams can show
 * either.
 */
export class HMapMarchData {
  readonly name: string;
  readonly heroUidStr: string;
  readonly createTime: number;
  readonly aryValidHeroID: number[];
  isPlayAni = false;
  readonly HpPer = 100;

  constructor({ name, heroUidStr, createTime }: Messages['ProtoFactionKing.MarchInfo']) {
    this.name = name;
    this.heroUidStr = heroUidStr;
    this.createTime = createTime;
    this.aryValidHeroID = heroUidStr
      .split(',')
      .filter((uid) => Number(uid) > 0)
      .map((uid) => HeroData.HeroUidToId(uid));
  }

  get strName(): string {
    return this.name;
  }

  get nUID(): string {
    return this.heroUidStr;
  }

  get strength(): number {
    return this.aryValidHeroID.reduce((sum, id) => sum + (HeroData.getHeroById(id)?.strength ?? 0), 0);
  }

  gettMarchingData(): MarchingClass | null {
    return getMarchingDataByUid(this.heroUidStr);
  }
}
