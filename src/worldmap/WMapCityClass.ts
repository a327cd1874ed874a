import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { splitList } from '../core/splitList';
import { TemplateReader, type RowOf } from '../core/TemplateReader';
import { MOST_STARS } from '../core/stageStars';
import { dailyVisits } from '../hero/heroes/dailyVisits';
import type { Messages } from '../generated/proto/messages';
import { rowsFrom, stageId } from './rules';

export type CityRow = RowOf<typeof TemplateReader.CITY>;
export type StageRow = RowOf<typeof TemplateReader.FBCITY>;

const CLAIMED = '1';

/** Reward box of a city: the player can claim it when he has won this number of stars there. */
export interface StarTier {
  stars: number;
  reward: string;
}

/** The player's progress in one city of the campaign. */
export class WMapCityClass {
  Id = 0;
  /** Stars of each campaign stage (battle of this city) that is won. */
  commStar: number[] = [];
  commStarAll = 0;
  /** Stars of each hero stage (battle against the city's hero); 0 or undefined if it is not won. */
  ordinaryStar: number[] = [];
  passValid = false;
  passHeroValid = false;
  /** Server time in seconds at which the city was cleared (all its campaign stages won). */
  passtime = 0;
  /** Number of paid visits to the city's hero today. */
  AlreadyBaifangTimes = 0;
  AlreadyBaifangFreeTimes = 0;
  /** An entry for each reward box that the city's stars open; "1" if the player has claimed it. */
  starRewards: string[] = [];
  /** Whether the player has claimed the milestone reward for clearing this city. */
  stepReward = false;
  CityTm: CityRow | undefined;
  FBTmArr: StageRow[] = [];

  /** Number of paid visits to the city's hero that are left today. */
  get baifangTimes(): number {
    return dailyVisits() - this.AlreadyBaifangTimes;
  }

  /** Number of free visits to the city's hero that are left today. */
  get baifangFreeTimes(): number {
    return (this.CityTm?.freetime ?? 0) - this.AlreadyBaifangFreeTimes;
  }

  setId(id: number): this {
    this.Id = id;
    this.CityTm = TemplateReader.getTemplateById(TemplateReader.CITY, id);
    this.FBTmArr = cityStages(id);
    return this;
  }

  /** Stores the player's progress in the city, as received from the server. */
  setData(info: Messages['ProtoInstance.InstInfo']): this {
    this.setId(info.cityId);
    this.AlreadyBaifangTimes = info.baifangTimes;
    this.AlreadyBaifangFreeTimes = info.freeTimes;
    this.commStar = [...info.commStar];
    this.ordinaryStar = [...info.ordinaryStar];
    this.passValid = info.passValid;
    this.passHeroValid = info.passHeroValid;
    this.passtime = info.passtime;
    this.stepReward = info.stepReward;
    this.starRewards = info.starRewards ? info.starRewards.split(',') : [];
    // Counts all stars of the city.
    return this.commStarAllUp();
  }

  commStarAllUp(): this {
    this.commStarAll = this.commStar.reduce((sum, stars) => sum + (stars || 0), 0);
    return this;
  }

  setAlreadyBaifangTimes(count: number): void {
    this.AlreadyBaifangTimes = count;
    GameEventManager.event(GameEventType.WORLDMAP_FRAGMENT_UP);
  }

  setAlreadyBaifangFreeTimes(count: number): void {
    this.AlreadyBaifangFreeTimes = count;
    GameEventManager.event(GameEventType.WORLDMAP_FRAGMENT_UP);
  }

  isMaxStar(): boolean {
    return this.FBTmArr.length > 0 && this.commStarAll === MOST_STARS * this.FBTmArr.length;
  }

  /** Whether the player can claim a reward box of the city. */
  StarIsRewards(index: number, boxes = starTiers(this.CityTm)): boolean {
    return !!boxes[index] && !this.isClaimed(index) && this.commStarAll >= boxes[index].stars;
  }

  isClaimed(index: number): boolean {
    return this.starRewards[index] === CLAIMED;
  }

  /** Index of the first reward box for stars that can be claimed, or -1. */
  StarIsAllRewards(): number {
    const boxes = starTiers(this.CityTm);
    return boxes.findIndex((_, index) => this.StarIsRewards(index, boxes));
  }

  StarRewardsAll(): boolean {
    return !this.starRewards.includes('0');
  }

  /** Marks a reward box as claimed. The list may have no entries yet for the boxes before it. */
  markClaimed(index: number): void {
    while (this.starRewards.length < index) this.starRewards.push('0');
    this.starRewards[index] = CLAIMED;
  }
}

/** Reward boxes of a city, from "stars|reward;stars|reward;…". */
export function starTiers(city: CityRow | undefined): StarTier[] {
  return splitList(city?.starRewards, ';').map((tier) => {
    const [stars, reward = ''] = tier.split('|');
    return { stars: Number(stars), reward };
  });
}

/** Campaign stages of a city, in their order. */
export function cityStages(cityId: number): StageRow[] {
  return rowsFrom(stageId(cityId, 1), (id) => TemplateReader.getTemplateById(TemplateReader.FBCITY, id));
}
