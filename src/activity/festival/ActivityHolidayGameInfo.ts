import { ArrayUtil } from '../../core/ArrayUtil';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { ActivityInfo } from '../ActivityInfo';
import { rowById } from '../activityRows';

/** Qualities of the heroes on the cards. */
const SHOWN_POTENTIALS = [5, 6];

export enum CardState {
  BACK,
  FACE,
  GONE,
}

interface HolidayCardInfo {
  heroId: number;
  /** Position of the card in the game, from 1. */
  pos: number;
  status: CardState;
}

/**
 * A round of the memory game. The client deals the cards and stores them. The first four fields are values that the
 * server had sent when the cards were dealt.
 */
export class ActivityHolidayGameInfo {
  tempId = 0;
  baseStatus = 0;
  otherStatus = 0;
  refTime = 0;
  /** Number of turns. In one turn, two cards are turned over. */
  turnTimes = 0;
  arrCard: number[] = [];
  mapCard: Record<string, HolidayCardInfo> = {};

  init(activity: ActivityInfo): this {
    const { line = 0, lineup = 0 } = boardOf(activity) ?? {};
    Object.assign(this, serverValuesOf(activity), { turnTimes: 0 });
    this.arrCard = this.getHolidayHeroList(line * lineup);
    this.mapCard = Object.fromEntries(
      this.arrCard.map((heroId, index) => [index + 1, { heroId, pos: index + 1, status: CardState.BACK }]),
    );
    return this;
  }

  /** Hero ids in random order, each of them twice. If there are too few heroes, some occur more often. */
  getHolidayHeroList(cardCount: number): number[] {
    const heroes = TemplateReader.getTemplateArray(TemplateReader.HERO).filter(
      ({ potential, isShow }) => SHOWN_POTENTIALS.includes(potential) && isShow !== 0,
    );
    const pairCount = Math.floor(cardCount / 2);
    const heroIds = Array.from({ length: pairCount }, (_, index) => heroes[index % heroes.length].id);
    return ArrayUtil.shuffle(heroIds.flatMap((id) => [id, id]));
  }

  get cards(): HolidayCardInfo[] {
    return Object.values(this.mapCard);
  }

  get isCleared(): boolean {
    return this.cards.length > 0 && this.cards.every(({ status }) => status === CardState.GONE);
  }
}

/**
 * What the server sends for the game: the row of the board, whether the reward and the bonus of today are claimed, and
 * a number that changes with each game.
 */
export const serverValuesOf = ({
  mapOtherInfo: { tempId = 0, every = 0, perfect = 0, refTime = 0 },
}: ActivityInfo) => ({
  tempId,
  baseStatus: every,
  otherStatus: perfect,
  refTime,
});

/** Size of the board, rewards, and number of turns within which the player gets the bonus. */
export const boardOf = (activity: ActivityInfo) =>
  rowById(activity, serverValuesOf(activity).tempId) as RowOf<'HolidayCard'> | undefined;
