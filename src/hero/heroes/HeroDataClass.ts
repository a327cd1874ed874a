import { ManageBasis } from '../../core/ManageBasis';

/** Progress in one of a hero's four unions (upgrade lines): `lv` is the level, `num` the step within the level. */
export interface HeroUnionTrack {
  type: number;
  lv: number;
  num: number;
}

/** City and state of the hero in a city war. */
export class HeroStateParam {
  nCityID = 0;
  nCityState = 0;
}

/** A hero that the player owns, with columns of his table row. */
export class HeroDataClass {
  uid = 0;
  id = 0;
  lv = 1;
  exp = 0;
  star = 4;
  rank = 1;
  /** Levels of the battle skills as the player sees them; 0 for a locked skill. */
  FSkLv = [0, 0, 0, 0];
  /**
   * Levels of the battle skills as the server counts them: several server levels make one level that the player sees.
   */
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
  /** Awakening progress: 100 * star + number of the last completed step. Step 9 completes the star. */
  wakeSite = 0;
  secondJob = 0;
  jobSite = 0;
  attributes: Record<string, number> = {};
  power = 0;
  /** Power of the hero and his troops. */
  strength = 0;
  /** Template id of the hero's troops, 0 for none. */
  itArmy = 0;
  costFood = 0;
  hadNeedSoul = 0;
  /**
   * An entry "hero:time" for each battle skill. `hero` is the id of the hero with whom the skill is exchanged (0 for
   * none), `time` the end of the waiting time after the last exchange.
   */
  resonanceSks: string[] = [];
  /**
   * The hero's slots for phantom cards (they change his appearance and attributes), each as "number of the slot,whether
   * it is unlocked,uid of the card,id of its skin".
   */
  phantomInfo: string[] = [];
  aryPhantomCards: object[] = [];
  heroUnion: HeroUnionTrack[] = [1, 2, 3, 4].map((type) => ({ type, lv: 0, num: 1 }));
  heroActUnion = 1;
  heroStateParam = new HeroStateParam();
  /** Whether the rules of the battle forbid this hero in a team. */
  isForbidden?: boolean;

  // Columns of the hero's table row
  name = '';
  potential = 0;
  job = 0;
  country = 0;
  needSoul = 0;
  heroYuan = '';
  talentSkill = '';

  /** Finds the most advanced union: only its skill works in battle. */
  refreshHeroActUnion(): void {
    let best = { lv: 0, num: 0 };
    for (const union of this.heroUnion) {
      const isBetter = union.lv > best.lv || (union.lv === best.lv && union.num > best.num);
      if (!isBetter) continue;
      best = union;
      this.heroActUnion = union.type;
    }
  }

  /** State of the troop group that the hero belongs to. */
  get heroState(): number {
    return ManageBasis.PlayerGroupsData?.getHeroState(this.id) ?? 0;
  }

  set heroState(_state: number) {
    // Setting the state has no effect, because the troop groups store it.
  }
}
