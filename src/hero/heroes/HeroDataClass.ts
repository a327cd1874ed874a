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
  /** Template id: the id of the hero's row in the table `HERO`. */
  id = 0;
  lv = 1;
  /** Experience since this level was reached. */
  exp = 0;
  star = 4;
  /** Training rank. The hero reaches the next one when all four training slots are filled. */
  rank = 1;
  /** Levels of the battle skills as the player sees them; 0 for a locked skill. */
  FSkLv = [0, 0, 0, 0];
  /**
   * Levels of the battle skills as the server counts them: several server levels make one level that the player sees.
   */
  OldFSkLv = [0, 0, 0, 0];
  /** Levels of the skills that work while the hero is stationed; 0 for a locked skill. */
  ASkLv = [1, 0, 0, 0];
  /** Ids of the battle skills. */
  FSkId: number[] = [0, 0, 0, 0];
  /** Ids of the skills that work while the hero is stationed. */
  ASkId: number[] = [0, 0, 0, 0];
  /** Skill id of the normal attack. */
  attackId = 0;
  // Training slots of the present rank: 1 if filled, otherwise 0.
  equ1Valid = 0;
  equ2Valid = 0;
  equ3Valid = 0;
  equ4Valid = 0;
  /** Number of activated talents. They are activated in a fixed order. */
  talentSite = 9;
  /** Awakening progress: 100 * star + number of the last completed step. Step 9 completes the star. */
  wakeSite = 0;
  /** Id of the second job; 0 for none. */
  secondJob = 0;
  /** Id of the last completed step in the second job (see `getSiteID`); 0 for none. */
  jobSite = 0;
  /** Values of the attributes by key, such as "atk". */
  attributes: Record<string, number> = {};
  /** Power of the hero without his troops. */
  power = 0;
  /** Power of the hero and his troops. */
  strength = 0;
  /** Template id of the hero's troops, 0 for none. */
  itArmy = 0;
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
  /** The phantom cards in these slots. */
  aryPhantomCards: object[] = [];
  /** Progress in the four unions. */
  heroUnion: HeroUnionTrack[] = [1, 2, 3, 4].map((type) => ({ type, lv: 0, num: 1 }));
  /** Type of the union with the most progress. Only its skill works in battle. */
  heroActUnion = 1;
  heroStateParam = new HeroStateParam();
  /** Whether the rules of the battle forbid this hero in a team. */
  isForbidden?: boolean;

  // Columns of the hero's table row
  name = '';
  /** Quality. The player can raise it above that of the table row. */
  potential = 0;
  job = 0;
  country = 0;
  /** Item id of the hero's souls, with which he is recruited and gains stars. */
  needSoul = 0;
  /** Ids of the hero's fates (bonds with other heroes), separated by commas. */
  heroYuan = '';
  /** Talents that teach a skill, as "position:unused:skill,…". */
  talentSkill = '';

  // Not used: nothing depends on these fields
  costFood = 0;
  hadNeedSoul = 0;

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
