import { asReceived, cellOf } from '../tutorialDetails';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { SysGameConfig } from '../../core/SysGameConfig';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { setResouMapData } from '../elements/elements';
import { type Point } from '../grid';
import { MarchStatus } from '../rules';
import { FightKind, ElementType, FIGHT_WON } from '../rules';
import { field, Lesson, TREASURE_VARIANT } from '../shownMap';
import { speedFactor } from './travel';
import { distanceBetween } from './ways';
import { RESOURCE } from '../elements/elementTypes';
import { type Expedition, pixelsOf, planExpedition, type MarchFields } from './expeditionPlan';

// In the tutorial, the player sends two marches over the treasure map: the first one gathers a resource, the second one
// hunts a monster. The client simulates them without the server. Their records have the same form as those of real
// marches, so the map shows them in the same way.
//
// `GuideFakeExpedition` sends the team to its target. `GuideFakeExpedition2` lets it gather or fight there,
// `GuideFakeExpedition3` sends it home, and `GuideFakeExpedition4` ends the march. Each of them starts a timer for the
// next one.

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

/** Changes the simulated march in the same way as a push of the server. */
function updateMarch({ march }: Expedition, changes: MarchFields): void {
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

function speedOf({ home, target }: Expedition, seconds: number): MarchFields {
  const marchingSpeed = Math.round(distanceBetween(home.place, target) / seconds);
  return { marchingSpeed, marchingViewSpeed: Math.round(marchingSpeed * speedFactor()) };
}

/** Removes the element of the tutorial, at once or at the end of its battle (`battleTime`, in server milliseconds). */
function removeElement(cell: Point, battleTime?: number): void {
  const record = { elementType: ElementType.REMOVED, battleTime, destinationCoordinateInfo: cellOf(cell) };
  setResouMapData([record], TREASURE_VARIANT);
}
