import { ManageBasis } from '../../core/ManageBasis';

/** One of the four ways in which a hero's union grows. */
export interface HeroUnionTrack {
  type: number;
  lv: number;
  num: number;
}

/** Where a city war has the hero. */
export class HeroStateParam {
  nCityID = 0;
  nCityState = 0;
}

/** A hero that the player owns, with what his row of the table says about him. */
export class HeroDataClass {
  uid = 0;
  id = 0;
  lv = 1;
  exp = 0;
  star = 4;
  rank = 1;
  /** Levels of the fighting skills as the rules count them; 0 is locked. */
  FSkLv = [0, 0, 0, 0];
  /** The same as the server sent them. */
  OldFSkLv = [0, 0, 0, 0];
  ASkLv = [1, 0, 0, 0];
  FSkId: number[] = [0, 0, 0, 0];
  ASkId: number[] = [0, 0, 0, 0];
  attackId = 0;
  equ1Valid = 0;
  equ2Valid = 0;
  equ3Valid = 0;
  equ4Valid = 0;
  talentSite = 9;
  /** 100 times the star and the step; a step of 9 ends the star. */
  wakeSite = 0;
  secondJob = 0;
  jobSite = 0;
  attributes: Record<string, number> = {};
  power = 0;
  /** His power with that of his troops. */
  strength = 0;
  /** Template id of his troops, 0 for none. */
  itArmy = 0;
  costFood = 0;
  hadNeedSoul = 0;
  /** Per skill the hero who lends his, and the time until which that stays: "1002:0". */
  resonanceSks: string[] = [];
  /** "place,open,card,skin" */
  phantomInfo: string[] = [];
  aryPhantomCards: object[] = [];
  heroUnion: HeroUnionTrack[] = [1, 2, 3, 4].map((type) => ({ type, lv: 0, num: 1 }));
  heroActUnion = 1;
  heroStateParam = new HeroStateParam();
  /** The team rules bar him. */
  isForbidden?: boolean;

  // From his row in the table
  name = '';
  potential = 0;
  job = 0;
  country = 0;
  needSoul = 0;
  heroYuan = '';
  talentSkill = '';

  refreshHeroActUnion(): void {
    let best = { lv: 0, num: 0 };
    for (const track of this.heroUnion) {
      if (track.lv < best.lv || (track.lv === best.lv && track.num <= best.num)) continue;
      best = track;
      this.heroActUnion = track.type;
    }
  }

  /** What the troop group that holds him does. */
  get heroState(): number {
    return ManageBasis.PlayerGroupsData?.getHeroState(this.id) ?? 0;
  }

  set heroState(_state: number) {
    // The troop groups keep it.
  }
}
