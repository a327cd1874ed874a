import type { Messages } from '../generated/proto/messages';
import { CLAIMABLE, TAKEN } from './TaskData';

export type FunctionMission = Messages['ProtoMission.FunctionMissionInfo'];

/** The missions that introduce functions, in sets by function. */
export class FunctionMissionData {
  private static _inst: FunctionMissionData | null = null;

  static get inst(): FunctionMissionData {
    return (FunctionMissionData._inst ??= new FunctionMissionData());
  }

  msgMission = new Map<number, FunctionMission>();
  mapMission = new Map<number, FunctionMission[]>();
  /** Functions in the order in which their first mission came. */
  aryFunId: number[] = [];

  receiveLogin(): void {}

  clearData(): void {
    this.msgMission = new Map();
    this.mapMission = new Map();
    this.aryFunId = [];
  }

  /** Missions that are not named stay as they are. */
  updateMission(missions: Record<string, FunctionMission>): void {
    for (const id of Object.keys(missions)
      .map(Number)
      .sort((a, b) => a - b)) {
      const mission = missions[id];
      if (!this.aryFunId.includes(mission.funcId)) this.aryFunId.push(mission.funcId);
      this.msgMission.set(id, mission);
    }
    this.mapMission = new Map();
    for (const [, mission] of [...this.msgMission].sort(([a], [b]) => a - b))
      this.mapMission.set(mission.funcId, [...(this.mapMission.get(mission.funcId) ?? []), mission]);
  }

  isHaveRed(funId: number): boolean {
    return !!this.mapMission.get(funId)?.some(({ state }) => state === CLAIMABLE);
  }

  /** False for a function without missions. */
  isAllFinish(funId: number): boolean {
    return !!this.mapMission.get(funId)?.every(({ state }) => state === TAKEN);
  }
}
