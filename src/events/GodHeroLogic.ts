import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { num } from '../core/num';
import { Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { TimeUtil } from '../core/TimeUtil';
import { cellCentre } from '../fieldmap/grid';
import { distanceBetween } from '../fieldmap/marches/ways';
import { CharData } from '../player/CharData';
import type { Messages } from '../generated/proto/messages';
import { Proto, type Reply } from '../proto/Proto';
import { timeOfNextWave } from './godHeroCountdown';
import { Legends } from './godHeroRules';
import { GodHeroRankings } from './GodHeroRankings';

// Legendary heroes appear on the field map in waves, and players hunt them for points and rewards. There are two such
// hunts (`Legends`): one belongs to a chapter of the server missions, the other one is the weekly hunt. The server also
// places reward boxes on the map every day, and sends them in the same way.
//
// `initData` stores these heroes and boxes.

const { API } = Proto;
/** Chapter of the server missions in which the players hunt legendary heroes. */
const HUNT_CHAPTER = 4;
export type GodHero = Messages['ProtoGodHero.GodHeroInfo'];

/** Legendary heroes and reward boxes on the field map. */
export class GodHeroLogic {
  /** Legendary heroes who belong to the server missions. */
  static GodHeroSeverInfos: GodHero[] = [];
  /** Legendary heroes who belong to the weekly event. */
  static GodHeroDailyInfos: GodHero[] = [];
  /** Daily reward boxes. They have the same form as heroes. */
  static GodBox: GodHero[] = [];
  /** Id of the text with the countdown to the first wave (heroes who appear at the same time). */
  static readonly notOpenLanguageID = Text.LEGENDS_START_IN;

  static clearData(): void {
    GodHeroLogic.GodHeroSeverInfos = [];
    GodHeroLogic.GodHeroDailyInfos = [];
    GodHeroLogic.GodBox = [];
    GodHeroRankings.clear();
    GameEventManager.offAllCaller(GodHeroLogic);
  }

  /** Requests the legendary heroes or the daily boxes, and watches for midnight from now on. */
  static sendHeroAttackResetReq(godHeroType: Legends): void {
    GameEventManager.off(GameEventType.EVENT_PUBLIC_TIMER_INTEGRAL_HOUR, GodHeroLogic, GodHeroLogic.TimeIntegralHour);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_INTEGRAL_HOUR, GodHeroLogic, GodHeroLogic.TimeIntegralHour);
    Requests.send(API.ProtoGodHero_TreasureGodHeroGetIntoReq, { godHeroType });
  }

  static recvHeroAttackResetResp(reply: Reply<'ProtoGodHero_TreasureGodHeroGetIntoReq'>): void {
    GodHeroLogic.initData(reply);
    GameEventManager.eventMsg(API.ProtoGodHero_TreasureGodHeroGetIntoReq);
  }

  /** Stores legendary heroes or daily boxes. Boxes that the player can still open come first, the nearest at the top. */
  static initData({ godHeroType, godHeroInfo: targets }: Reply<'ProtoGodHero_TreasureGodHeroGetIntoReq'>): void {
    if (godHeroType === Legends.MISSION) GodHeroLogic.GodHeroSeverInfos = nearestFirst(targets);
    else if (godHeroType === Legends.WEEKLY) GodHeroLogic.GodHeroDailyInfos = nearestFirst(targets);
    else if (godHeroType === Legends.BOXES) {
      const opened = targets.filter(isOpened);
      const full = targets.filter((box) => !isOpened(box) && isFull(box));
      GodHeroLogic.GodBox = [...nearestFirst(targets.filter(canOpen)), ...opened, ...full];
    }
  }

  /** Called at each full hour. At midnight, replaces yesterday's boxes by those of the new day. */
  private static TimeIntegralHour(): void {
    const isMidnight = TimeUtil.getTimeHours(CharData.time) === 0;
    if (!isMidnight) return;
    GodHeroLogic.GodBox = [];
    GodHeroLogic.sendHeroAttackResetReq(Legends.BOXES);
  }

  /** Whether the player can fight a legendary hero of the server missions. */
  static getSeverMissionRedPoint(): boolean {
    return (
      CharData.time <= ManageBasis.classes.ServerMissionLogic.inst.getChapterEndTime(HUNT_CHAPTER) &&
      GodHeroLogic.GodHeroSeverInfos.some(isAlive)
    );
  }

  static getWeekRedPoint(): boolean {
    return GodHeroLogic.GodHeroDailyInfos.some(isAlive);
  }

  static getGodBoxRedp(): boolean {
    return GodHeroLogic.GodBox.some(canOpen);
  }

  /** Countdown to the next wave of legendary heroes, as a text. */
  static readonly getNxtTime = timeOfNextWave;

  /** Sorts by distance from the player's start area. Defeated heroes and opened boxes come last. */
  static sortNum(this: void, a: GodHero, b: GodHero): number {
    const isDone = (target: GodHero) => Number(!isAlive(target) || isOpened(target));
    const distance = (one: GodHero) => (isDone(one) ? 0 : (GodHeroLogic.farFromHome(one) ?? 0));
    return isDone(a) - isDone(b) || distance(a) - distance(b);
  }

  /** Pixels from the player's start area; null while the field map is unknown, or if the hero is not on the map. */
  static farFromHome({ godHeroCoordinateStr }: Pick<GodHero, 'godHeroCoordinateStr'>): number | null {
    const home = ManageBasis.ResouMapData.CanStartBirthPoint(0);
    const place = placeOf(godHeroCoordinateStr);
    return home && place ? distanceBetween(home.pixelPoint, cellCentre(...place)) : null;
  }
}

/** Cell of the field map from a text "x_y"; null if the hero is not on the map. */
export function placeOf(text: string): [x: number, y: number] | null {
  const [x, y] = text.split('_').map(Number);
  return y >= 0 ? [x, y] : null;
}

const isAlive = ({ godHeroState }: GodHero) => godHeroState > 0;
export const isOpened = ({ receivePlayerUids }: GodHero) =>
  receivePlayerUids.some((uid) => num(uid) === CharData.playerUid);

/** Number of players who can claim the contents of a daily reward box. */
export const openersOf = ({ elementId }: GodHero): number =>
  Number(TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, elementId)?.data.split(':')[2] ?? 0);
export const isFull = (box: GodHero): boolean => box.receivePlayerUids.length >= openersOf(box);
const canOpen = (box: GodHero): boolean => !isOpened(box) && !isFull(box);

const nearestFirst = (all: readonly GodHero[]): GodHero[] => [...all].sort(GodHeroLogic.sortNum);
