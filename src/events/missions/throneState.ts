import { ActivityLogic } from '../../activity/ActivityLogic';
import { ActivityDefineType } from '../../core/ActivityDefineType';
import { DynastyLogic } from '../../court/DynastyLogic';
import { MinisterLogic } from '../../court/MinisterLogic';
import { CharData } from '../../player/CharData';
import { ServerMissionLogic } from '../ServerMissionLogic';

// Who has the throne, or when legions fight for it.

/** Stage of the war for the throne with its last battles. */
const FINAL = 2;

/** State of the throne, which is also the page of the controller "c_state". */
export enum Throne {
  /** Vacant until the next war. */
  VACANT,
  WAR_NEAR,
  WAR,
  HELD,
  /** There is no war for the throne before the counterattack is over. */
  NOT_YET,
  /** No legion may fight for the throne. */
  NO_LEGIONS,
  /** Only one legion may, so it gets the throne without a war. */
  ONE_LEGION,
}

/** Whether there is a king, or when the next war for the throne takes place. */
export function throneState(): Throne {
  const war = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.DYNASTY);
  return war ? throneDuringWar(war.activityId) : throneWithoutWar();
}

function throneWithoutWar(): Throne {
  // The first war for the throne takes place only after the counterattack.
  if (!ServerMissionLogic.inst.isCounterattackOver()) return Throne.NOT_YET;
  const hasKing = !!MinisterLogic.inst.getKingPlayerUid();
  return hasKing ? Throne.HELD : Throne.VACANT;
}

/** State of the throne from the announcement of a war until its results are no longer shown. */
function throneDuringWar(activityId: number): Throne {
  const { inst } = DynastyLogic;
  const { aryGroup: groups } = inst.m_data;
  // The legions fight in groups. A single legion has no opponent.
  if (!groups.length) return Throne.NO_LEGIONS;
  if (groups.length === 1 && groups[0].length === 1) return Throne.ONE_LEGION;
  const forAllPlayers = true;
  const hasBegun = ActivityLogic.inst.isStart(activityId, forAllPlayers);
  if (!hasBegun) return Throne.WAR_NEAR;
  const isDecided = inst.m_data.getCurState() === FINAL && CharData.time > inst.getEndTime();
  return isDecided ? Throne.HELD : Throne.WAR;
}

/** Whether a war for the throne is fought at this hour. Must be called only while there is such a war. */
export function isFightOn(): boolean {
  const war = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.DYNASTY)!;
  const { inst } = DynastyLogic;
  const hasBegun = ActivityLogic.inst.isStart(war.activityId) && inst.getStarTime() <= CharData.time;
  return hasBegun && CharData.time < inst.getEndTime();
}
