import type { Messages } from '../generated/proto/messages';
import { CLAIMABLE, TAKEN } from './TaskData';

export type FunctionMission = Messages['ProtoMission.FunctionMissionInfo'];

/** Missions that introduce functions of the game, grouped by function. */
export class FunctionMissionData {
  private static _inst: FunctionMissionData | null = null;

  static get inst(): FunctionMissionData {
    return (FunctionMissionData._inst ??= new FunctionMissionData());
  }

  /** All received missions by id. */
  msgMission = new Map<number, FunctionMission>();
  /** The same missions by the id of the function that they introduce. */
  mapMission = new Map<number, FunctionMission[]>();
  /** Ids of functions in the order in which their missions were first received. */
  aryFunId: number[] = [];

  receiveLogin(): void {}

  clearData(): void {
    this.msgMission = new Map();
    this.mapMission = new Map();
    this.aryFunId = [];
  }

  /** Updates the given missions, and groups all missions by function again. Those not given stay unchanged. */
  updateMission(missions: Record<string, FunctionMission>): void {
    const ids = Object.keys(missions).map(Number);
    for (const id of ids.sort((a, b) => a - b)) {
      const mission = missions[id];
      if (!this.aryFunId.includes(mission.funcId)) this.aryFunId.push(mission.funcId);
      this.msgMission.set(id, mission);
    }
    this.mapMission = new Map();
    for (const [, mission] of [...this.msgMission].sort(([idA], [idB]) => idA - idB)) {
      const earlierMissions = this.mapMission.get(mission.funcId) ?? [];
      this.mapMission.set(mission.funcId, [...earlierMissions, mission]);
    }
  }

  isHaveRed(funId: number): boolean {
    return !!this.mapMission.get(funId)?.some(({ state }) => state === CLAIMABLE);
  }

  /** Whether all missions of a function are claimed; false if it has none. */
  isAllFinish(funId: number): boolean {
    return !!this.mapMission.get(funId)?.every(({ state }) => state === TAKEN);
  }
}
