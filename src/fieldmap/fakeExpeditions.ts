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
import { type Lesson, lessonOf, start } from './startAreas';
import { speedFactor } from './travel';
import { distanceBetween } from './ways';

// The first expeditions of the tutorial. The client plays them alone, with the same records as real ones.

type Record = Init<MarchRecord>;
interface Expedition {
  kind: number;
  lesson: Lesson;
  home: { cell: Point; place: Point };
  target: Point;
  /** What all of its records have in common. */
  march: Record;
}

const ROUTE = 'ProtoQinHuangTreasure.MarchRouteInfo';
const DETAILS = {
  resource: 'ProtoQinHuangTreasure.TreasureGetCollectResourceInfoResp',
  monster: 'ProtoQinHuangTreasure.TreasureGetWildMonsterInfoResp',
} as const;
const DROPS: { [kind: string]: SettingId } = { resource: 801029, monster: 801030 };
const HEALTHY = '10000';
const timers = {};

export const isDue = (): boolean => SysGameConfig.GUIDE_ONGOING && field.guide < 2;

const cellOf = ({ x, y }: Point) => ({ X: x, Y: y });
const pixelsOf = ({ x, y }: Point) => ({ X: Math.round(x), Y: Math.round(y) });

/** What the server would say of the tutorial's resource. */
export function resourceDetails(): Reply<'ProtoQinHuangTreasure_TreasureGetCollectResourceInfoReq'> | null {
  const lesson = SysGameConfig.GUIDE_ONGOING && field.guide < 1 ? lessonOf('resource') : null;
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
  const lesson = isDue() ? lessonOf('monster') : null;
  const row = lesson && elementRow(lesson.element, 0);
  if (!row) return null;
  const resourceInfo = {
    destinationCoordinateInfo: cellOf(lesson),
    resourceId: lesson.element,
    dropItem: TemplateReader.getGameConfig(DROPS.monster),
    elementType: MONSTER,
    wildMonsterHPRate: HEALTHY,
    name: row.name,
    leader: row.leader,
    npcLv: row.lv,
    power: lesson.power,
  };
  return decode(DETAILS.monster, encode(DETAILS.monster, { resourceInfo }));
}

function tell({ march }: Expedition, changes: Record): void {
  const now = CharData.time * 1000;
  const times = { expeditionTime: Math.round(now), lastOperTime: Math.round(now) };
  ManageBasis.ResouMapLogic.recvReturnMarchRouteStatus({
    marchRouteInfos: [decode(ROUTE, encode(ROUTE, { ...march, ...times, ...changes }))],
    factionKingAreaIndex: 0,
  });
}

const after = (seconds: number): number => Math.round((CharData.time + seconds) * 1000);
const then = (seconds: number, method: (expedition: Expedition) => void, expedition: Expedition): void =>
  timer.once(seconds * 1000, timers, method, [expedition], false);

function speedOf({ home, target }: Expedition, seconds: number): Record {
  const marchingSpeed = Math.round(distanceBetween(home.place, target) / seconds);
  return { marchingSpeed, marchingViewSpeed: Math.round(marchingSpeed * speedFactor()) };
}

/** Heroes set out for the resource or the monster of the tutorial. */
export function GuideFakeExpedition(x: number, y: number, heroUids: string): void {
  const element = getMapResDataToXY(x, y, 0);
  const kind = element?.type === RESOURCE ? RESOURCE : MONSTER;
  const lesson = lessonOf(kind === RESOURCE ? 'resource' : 'monster');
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
      bloodVolumeData: heroes.map(({ uid }) => `${uid},${HEALTHY}`).join(';'),
      bloodVolumeRate: HEALTHY,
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
  tell(expedition, {
    marchingStatus: MarchStatus.MOVES,
    startCoordinateInfo: pixelsOf(expedition.home.place),
    estimateTime: after(lesson.out - 0.5),
    ...speedOf(expedition, lesson.out),
    marchRouteCoordinateInfos: [expedition.home.place, expedition.target].map(pixelsOf),
  });
  then(lesson.out, GuideFakeExpedition2, expedition);
}

/** They arrive, and stay to gather or to fight. */
function GuideFakeExpedition2(expedition: Expedition): void {
  const { kind, lesson, target } = expedition;
  field.guide = kind === RESOURCE ? 1 : 2;
  const end = after(lesson.stay);
  const stay = { estimateTime: end, marchRouteCoordinateInfos: [pixelsOf(target)] };
  if (kind === RESOURCE) {
    tell(expedition, { ...stay, marchingStatus: MarchStatus.COLLECTS });
  } else {
    tell(expedition, {
      ...stay,
      marchingStatus: MarchStatus.FIGHTS,
      battleType: [MONSTER],
      battleResoult: [1],
      battleCoordinateInfo: pixelsOf(target),
    });
    setResouMapData([{ elementType: -1, battleTime: end, destinationCoordinateInfo: cellOf(lesson) }], 0);
  }
  then(lesson.stay, GuideFakeExpedition3, expedition);
}

/** They set out for home. */
function GuideFakeExpedition3(expedition: Expedition): void {
  const { kind, lesson, home, target } = expedition;
  if (kind === RESOURCE) setResouMapData([{ elementType: -1, destinationCoordinateInfo: cellOf(lesson) }], 0);
  tell(expedition, {
    destinationInfo: { resourceId: 2, elementType: -1, destinationCoordinateInfo: cellOf(home.cell) },
    marchingStatus: MarchStatus.MOVES,
    estimateTime: after(lesson.back),
    ...speedOf(expedition, lesson.back),
    marchRouteCoordinateInfos: [target, home.place].map(pixelsOf),
  });
  then(lesson.back, GuideFakeExpedition4, expedition);
}

/** They are home again. */
function GuideFakeExpedition4(expedition: Expedition): void {
  tell(expedition, { marchingStatus: MarchStatus.GONE });
  if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
}

export const clearExpeditions = (): void => timer.clearAll(timers);
