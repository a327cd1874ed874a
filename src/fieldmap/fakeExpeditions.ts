import { asReceived, cellOf, FULL_HEALTH } from './tutorialDetails';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { SysGameConfig } from '../core/SysGameConfig';
import { timer } from '../engine/Timers';
import { HeroData } from '../hero/heroes/HeroData';
import { LegionData } from '../legion/LegionData';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { type Init } from '../proto/codec';
import { CrossServerLogic } from '../pvp/CrossServerLogic';
import { setResouMapData } from './elements';
import { areaRow } from './elementRows';
import { cellCentre, cellOfText, type Point } from './grid';
import { type ManResClass } from './ManResClass';
import { type MarchRecord, MarchStatus } from './MarchingClass';
import { FightKind, ElementType, FIGHT_WON } from './rules';
import { field, Lesson, TREASURE_VARIANT } from './shownMap';
import { type TutorialTarget, tutorialTarget } from './tutorialTargets';
import { start } from './ownStartArea';
import { speedFactor } from './travel';
import { distanceBetween } from './ways';
import { MONSTER, RESOURCE } from './elementTypes';
import { getMapResDataToXY } from './elementStore';

// In the tutorial, the player sends two marches over the treasure map: the first one gathers a resource, the second one
// hunts a monster. The client simulates them without the server. Their records have the same form as those of real
// marches, so the map shows them in the same way.
//
// `GuideFakeExpedition` sends the team to its target. `GuideFakeExpedition2` lets it gather or fight there,
// `GuideFakeExpedition3` sends it home, and `GuideFakeExpedition4` ends the march. Each of them starts a timer for the
// next one.

type Record = Init<MarchRecord>;
interface Expedition {
  /** `RESOURCE` or `MONSTER`. */
  kind: number;
  /** The element to which the march goes, and how long each part of the march takes. */
  settings: TutorialTarget;
  /** The player's start area: its middle cell, and the centre of this cell in map pixels. */
  home: { cell: Point; place: Point };
  /** The value is in map pixels. */
  target: Point;
  /** Fields that all records of this simulated march share: its owner, heroes and target. */
  march: Record;
}

const ROUTE = 'ProtoQinHuangTreasure.MarchRouteInfo';
/** Seconds by which the shown arrival time is earlier than the arrival. */
const ARRIVAL_TIME_OFFSET = 0.5;
/** `resourceId` of a target without an element. */
const NO_ELEMENT = 2;
const timers = {};

/** Starts a simulated march to the resource or monster of the tutorial, which is on the cell (`x`, `y`). */
export function GuideFakeExpedition(x: number, y: number, heroUids: string): void {
  const expedition = planExpedition(x, y, heroUids);
  if (!expedition) return;
  const { home, target, settings } = expedition;
  const { secondsToTarget } = settings;
  // The shown countdown ends shortly before the march arrives.
  const shownArrivalTime = timeIn(secondsToTarget - ARRIVAL_TIME_OFFSET);
  updateMarch(expedition, {
    marchingStatus: MarchStatus.MOVES,
    startCoordinateInfo: pixelsOf(home.place),
    estimateTime: shownArrivalTime,
    ...speedOf(expedition, secondsToTarget),
    marchRouteCoordinateInfos: [home.place, target].map(pixelsOf),
  });
  const gatherOrFight = GuideFakeExpedition2;
  runIn(secondsToTarget, gatherOrFight, expedition);
}

/**
 * Called when the simulated march of the tutorial has reached its target: the march gathers or fights there. The player
 * first learns to gather, then to hunt a monster.
 */
function GuideFakeExpedition2(expedition: Expedition): void {
  const { kind, settings, target } = expedition;
  const isGathering = kind === RESOURCE;
  const nextLesson = isGathering ? Lesson.HUNT : Lesson.NONE;
  field.guide = nextLesson;
  const endOfStay = timeIn(settings.secondsAtTarget);
  const stay = { estimateTime: endOfStay, marchRouteCoordinateInfos: [pixelsOf(target)] };
  if (isGathering) updateMarch(expedition, { ...stay, marchingStatus: MarchStatus.COLLECTS });
  else {
    updateMarch(expedition, {
      ...stay,
      marchingStatus: MarchStatus.FIGHTS,
      battleType: [FightKind.MONSTER],
      battleResoult: [FIGHT_WON],
      battleCoordinateInfo: pixelsOf(target),
    });
    // The monster disappears when the fight is over.
    removeElement(settings, endOfStay);
  }
  const startWayHome = GuideFakeExpedition3;
  runIn(settings.secondsAtTarget, startWayHome, expedition);
}

/** Called when the simulated march of the tutorial has gathered or fought: starts its way home. */
function GuideFakeExpedition3(expedition: Expedition): void {
  const { kind, settings, home, target } = expedition;
  // The march has gathered the whole resource.
  if (kind === RESOURCE) removeElement(settings);
  updateMarch(expedition, {
    // The march goes back to its start area, where no element is its target.
    destinationInfo: {
      resourceId: NO_ELEMENT,
      elementType: ElementType.REMOVED,
      destinationCoordinateInfo: cellOf(home.cell),
    },
    marchingStatus: MarchStatus.MOVES,
    estimateTime: timeIn(settings.secondsBack),
    ...speedOf(expedition, settings.secondsBack),
    marchRouteCoordinateInfos: [target, home.place].map(pixelsOf),
  });
  const arriveAtHome = GuideFakeExpedition4;
  runIn(settings.secondsBack, arriveAtHome, expedition);
}

/** Called when the march has returned to the start area. */
function GuideFakeExpedition4(expedition: Expedition): void {
  updateMarch(expedition, { marchingStatus: MarchStatus.GONE });
  if (SysGameConfig.GUIDE_ONGOING) GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT);
}

export const clearExpeditions = (): void => timer.clearAll(timers);

/**
 * Plans a march of the tutorial from the player's start area to the resource or monster on a cell. The tutorial uses the
 * treasure map. Returns null if the target or the start area is missing.
 */
function planExpedition(x: number, y: number, heroUids: string): Expedition | null {
  const element = getMapResDataToXY(x, y, TREASURE_VARIANT);
  const kind = element?.type === RESOURCE ? RESOURCE : MONSTER;
  const settings = tutorialTarget(kind === RESOURCE ? 'resource' : 'monster');
  const startArea = areaRow(start.PublicAreaID, TREASURE_VARIANT);
  if (!element || !settings || !startArea) return null;
  const startCell = cellOfText(startArea.place);
  const home = { cell: startCell, place: cellCentre(startCell.x, startCell.y) };
  const target = cellCentre(x, y);
  // `GuideFakeExpedition` adds the way from home to the target.
  const marchAtTarget: Record = {
    ...recordOfTeam(heroUids),
    startCoordinateInfo: pixelsOf(target),
    destinationInfo: recordOfElement(element, { x, y }),
  };
  return { kind, settings, home, target, march: marchAtTarget };
}

/** The record that the server would send for an element. */
const recordOfElement = (element: ManResClass, cell: Point): Record['destinationInfo'] => ({
  resourceId: element.id,
  elementType: element.type,
  destinationCoordinateInfo: cellOf(cell),
  // The value is in hundredths of a percent.
  wildMonsterHPRate: String(100 * element.monsterHPPer),
  name: element.monsterName,
  leader: element.monsterLeader,
  npcLv: element.monsterLv,
});

/** The fields of a march record that describe the player and his team. `heroUids`: uids of the heroes with commas. */
function recordOfTeam(heroUids: string): Record {
  const heroes = heroUids
    .split(',')
    .filter((uid) => Number(uid) > 0)
    .flatMap((uid) => HeroData.getHeroByUid(uid) ?? []);
  const heroRecords = heroes.map(({ id, star, lv, rank, uid, itArmy: troop }) => ({
    id,
    star,
    lv,
    rank,
    uid,
    armyUid: troop,
    armyid: troop,
  }));
  return {
    playerUid: CharData.playerUid,
    playerName: CharData.charName,
    playerDefId: PlayerHeadFrameLogic.inst.m_nCurID,
    factionUid: LegionData.inst.legionID,
    serverId: CrossServerLogic.inst.getOwnServiceID(),
    heroUidStr: heroUids,
    heroViewId: heroes[0]?.id,
    heroSimpleInfoMap: Object.fromEntries(heroRecords.entries()),
    bloodVolumeData: heroes.map(({ uid }) => `${uid},${FULL_HEALTH}`).join(';'),
    bloodVolumeRate: FULL_HEALTH,
  };
}

/** Changes the simulated march in the same way as a push of the server. */
function updateMarch({ march }: Expedition, changes: Record): void {
  const now = CharData.time * 1000;
  const times = { expeditionTime: Math.round(now), lastOperTime: Math.round(now) };
  ManageBasis.ResouMapLogic.recvReturnMarchRouteStatus({
    marchRouteInfos: [asReceived(ROUTE, { ...march, ...times, ...changes })],
    factionKingAreaIndex: 0,
  });
}

/** Server time in milliseconds that will be reached in `seconds` seconds. */
const timeIn = (seconds: number): number => Math.round((CharData.time + seconds) * 1000);

const runIn = (seconds: number, method: (expedition: Expedition) => void, expedition: Expedition): void =>
  timer.once(seconds * 1000, timers, method, [expedition], false);

function speedOf({ home, target }: Expedition, seconds: number): Record {
  const marchingSpeed = Math.round(distanceBetween(home.place, target) / seconds);
  return { marchingSpeed, marchingViewSpeed: Math.round(marchingSpeed * speedFactor()) };
}

/** Removes the element of the tutorial, at once or at the end of its battle (`battleTime`, in server milliseconds). */
function removeElement(cell: Point, battleTime?: number): void {
  const record = { elementType: ElementType.REMOVED, battleTime, destinationCoordinateInfo: cellOf(cell) };
  setResouMapData([record], TREASURE_VARIANT);
}

const pixelsOf = ({ x, y }: Point) => ({ X: Math.round(x), Y: Math.round(y) });
