import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import type { SettingId } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import { HeroData } from '../hero/heroes/HeroData';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { decode, encode, type Init } from '../proto/codec';
import type { Reply } from '../proto/Proto';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { getMapResDataToXY, setResouMapData } from './elements';
import { areaRow, elementRow } from './elementRows';
import { cellCentre, cellOfText, type Point } from './grid';
import { MONSTER, RESOURCE } from './ManResClass';
import { type MarchRecord, MarchStatus } from './MarchingClass';
import { field } from './shownMap';
import { type TutorialTarget, tutorialTarget, start } from './startAreas';
import { speedFactor } from './travel';
import { distanceBetween } from './ways';

// Simulates the first marches of the tutorial in the client, without the server. Their records have the same form as
// those of real marches.

type Record = Init<MarchRecord>;
interface Expedition {
  kind: number;
  lesson: TutorialTarget;
  home: { cell: Point; place: Point };
  target: Point;
  /** Fields that all records of this simulated march share: its owner, heroes and target. */
  march: Record;
}

const ROUTE = 'ProtoQinHuangTreasure.MarchRouteInfo';
const DETAILS = {
  resource: 'ProtoQinHuangTreasure.TreasureGetCollectResourceInfoResp',
  monster: 'ProtoQinHuangTreasure.TreasureGetWildMonsterInfoResp',
} as const;
const DROPS: { [kind: string]: SettingId } = { resource: 801029, monster: 801030 };
const FULL_HEALTH = '10000';
const timers = {};

/** Whether the tutorial still has a simulated march to show. */
export const isExpeditionDue = (): boolean => SysGameConfig.GUIDE_ONGOING && field.guide < 2;

const cellOf = ({ x, y }: Point) => ({ X: x, Y: y });
const pixelsOf = ({ x, y }: Point) => ({ X: Math.round(x), Y: Math.round(y) });

/** The reply that the server would send for the resource of the tutorial. */
export function resourceDetails(): Reply<'ProtoQinHuangTreasure_TreasureGetCollectResourceInfoReq'> | null {
  const lesson = SysGameConfig.GUIDE_ONGOING && field.guide < 1 ? tutorialTarget('resource') : null;
  if (!lesson) return null;
  const resourceInfo = {
    destinationCoordinateInfo: cellOf(lesson),
    resourceId: lesson.element,
    dropItem: TemplateReader.getGameConfig(DROPS.resource),
    remainderResource: Number(elementRow(lesson.element, 0)?.data.split(':')[2]),
  };
  return decode(DETAILS.resource, encode(DETAILS.resource, { resourceInfo }));
}

export function monsterDetails(): Reply<'ProtoQinHuangTreasure_TreasureGetWildMonsterInfoReq'> | null {
  const lesson = isExpeditionDue() ? tutorialTarget('monster') : null;
  const row = lesson && elementRow(lesson.element, 0);
  if (!row) return null;
  const resourceInfo = {
    destinationCoordinateInfo: cellOf(lesson),
    resourceId: lesson.element,
    dropItem: TemplateReader.getGameConfig(DROPS.monster),
    elementType: MONSTER,
    wildMonsterHPRate: FULL_HEALTH,
    name: row.name,
    leader: row.leader,
    npcLv: row.lv,
    power: lesson.power,
  };
  return decode(DETAILS.monster, encode(DETAILS.monster, { resourceInfo }));
}

function updateMarch({ march }: Expedition, changes: Record): void {
  const now = CharData.time * 1000;
  const times = { expeditionTime: Math.round(now), lastOperTime: Math.round(now) };
  ManageBasis.ResouMapLogic.recvReturnMarchRouteStatus({
    marchRouteInfos: [decode(ROUTE, encode(ROUTE, { ...march, ...times, ...changes }))],
    factionKingAreaIndex: 0,
  });
}

/** Server time in milliseconds that will be reached in `seconds` seconds. */
const millisecondsIn = (seconds: number): number => Math.round((CharData.time + seconds) * 1000);
const runIn = (seconds: number, method: (expedition: Expedition) => void, expedition: Expedition): void =>
  timer.once(seconds * 1000, timers, method, [expedition], false);

function speedOf({ home, target }: Expedition, seconds: number): Record {
  const marchingSpeed = Math.round(distanceBetween(home.place, target) / seconds);
  return { marchingSpeed, marchingViewSpeed: Math.round(marchingSpeed * speedFactor()) };
}

/** Starts the march to the resource or monster of the tutorial. */
export function GuideFakeExpedition(x: number, y: number, heroUids: string): void {
  const element = getMapResDataToXY(x, y, 0);
  const kind = element?.type === RESOURCE ? RESOURCE : MONSTER;
  const lesson = tutorialTarget(kind === RESOURCE ? 'resource' : 'monster');
  const area = areaRow(start.PublicAreaID, 0);
  if (!element || !lesson || !area) return;
  const cell = cellOfText(area.place);
  const heroes = heroUids
    .split(',')
    .filter((uid) => Number(uid) > 0)
    .flatMap((uid) => HeroData.getHeroByUid(uid) ?? []);
  const expedition: Expedition = {
    kind,
    lesson,
    home: { cell, place: cellCentre(cell.x, cell.y) },
    target: cellCentre(x, y),
    march: {
      playerUid: CharData.playerUid,
      playerName: CharData.charName,
      playerDefId: PlayerHeadFrameLogic.inst.m_nCurID,
      factionUid: LegionData.inst.legionID,
      serverId: CrossServerLogic.inst.getOwnServiceID(),
      heroUidStr: heroUids,
      heroViewId: heroes[0]?.id,
      heroSimpleInfoMap: Object.fromEntries(
        heroes.map(({ id, star, lv, rank, uid, itArmy }, i) => [
          i,
          { id, star, lv, rank, uid, armyUid: itArmy, armyid: itArmy },
        ]),
      ),
      bloodVolumeData: heroes.map(({ uid }) => `${uid},${FULL_HEALTH}`).join(';'),
      bloodVolumeRate: FULL_HEALTH,
      startCoordinateInfo: pixelsOf(cellCentre(x, y)),
      destinationInfo: {
        resourceId: element.id,
        elementType: element.type,
        destinationCoordinateInfo: { X: x, Y: y },
        wildMonsterHPRate: String(100 * element.monsterHPPer),
        name: element.monsterName,
        leader: element.monsterLeader,
        npcLv: element.monsterLv,
      },
    },
  };
  updateMarch(expedition, {
    marchingStatus: MarchStatus.MOVES,
    startCoordinateInfo: pixelsOf(expedition.home.place),
    estimateTime: millisecondsIn(lesson.out - 0.5),
    ...speedOf(expedition, lesson.out),
    marchRouteCoordinateInfos: [expedition.home.place, expedition.target].map(pixelsOf),
  });
  runIn(lesson.out, GuideFakeExpedition2, expedition);
}

/** Called when the march has reached its target: the march gathers or fights. */
function GuideFakeExpedition2(expedition: Expedition): void {
  const { kind, lesson, target } = expedition;
  field.guide = kind === RESOURCE ? 1 : 2;
  const end = millisecondsIn(lesson.stay);
  const stay = { estimateTime: end, marchRouteCoordinateInfos: [pixelsOf(target)] };
  if (kind === RESOURCE) {
    updateMarch(expedition, { ...stay, marchingStatus: MarchStatus.COLLECTS });
  } else {
    updateMarch(expedition, {
      ...stay,
      marchingStatus: MarchStatus.FIGHTS,
      battleType: [MONSTER],
      battleResoult: [1],
      battleCoordinateInfo: pixelsOf(target),
    });
    setResouMapData([{ elementType: -1, battleTime: end, destinationCoordinateInfo: cellOf(lesson) }], 0);
  }
  runIn(lesson.stay, GuideFakeExpedition3, expedition);
}

/** Starts the return march. */
function GuideFakeExpedition3(expedition: Expedition): void {
  const { kind, lesson, home, target } = expedition;
  if (kind === RESOURCE) setResouMapData([{ elementType: -1, destinationCoordinateInfo: cellOf(lesson) }], 0);
  updateMarch(expedition, {
    destinationInfo: { resourceId: 2, elementType: -1, destinationCoordinateInfo: cellOf(home.cell) },
    marchingStatus: MarchStatus.MOVES,
    estimateTime: millisecondsIn(lesson.back),
    ...speedOf(expedition, lesson.back),
    marchRouteCoordinateInfos: [target, home.place].map(pixelsOf),
  });
  runIn(lesson.back, GuideFakeExpedition4, expedition);
}

/** Called when the march has returned to the start area. */
function GuideFakeExpedition4(expedition: Expedition): void {
  updateMarch(expedition, { marchingStatus: MarchStatus.GONE });
  if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
}

export const clearExpeditions = (): void => timer.clearAll(timers);
