import { FunctionManage } from '../core/FunctionManage';
import type { FunctionManageIdx } from '../core/FunctionManageIdx';
import { TemplateReader } from '../core/TemplateReader';

/** Functions that provide the data of a mode for the list of battle modes. */
interface InstanceEntry {
  /** Number of attempts, resets or sweeps (victories without a battle) that are left in the mode today. */
  attemptsLeft?(): number;
  hasRedDot(): boolean;
  /** If the request for the mode's data is still delayed after the login, sends it now. */
  requestPending?(): void;
}

/** Entries of the list by the function id of their mode. Each mode adds its own entry in its `register.ts`. */
export const instanceEntries = new Map<number, InstanceEntry>();

export class InstanceListLogic {
  private static _inst: InstanceListLogic | null = null;

  static get inst(): InstanceListLogic {
    return (InstanceListLogic._inst ??= new InstanceListLogic());
  }

  static getSurplusCount(functionId: FunctionManageIdx | number): number {
    return instanceEntries.get(functionId)?.attemptsLeft?.() ?? 0;
  }

  /** Text about the remaining attempts of a mode; empty if the mode is not in the list. */
  static countText(functionId: number): string {
    const row = TemplateReader.getTemplateById(TemplateReader.FB_LIST, functionId);
    return row ? TemplateReader.formate2(row.desc2, [InstanceListLogic.getSurplusCount(functionId)]) : '';
  }

  isShowRedPoint(functionId: FunctionManageIdx | number): boolean {
    return !!FunctionManage.inst.IsOpen(functionId) && !!instanceEntries.get(functionId)?.hasRedDot();
  }

  isShowRedDot(): boolean {
    return TemplateReader.getTemplateArray(TemplateReader.FB_LIST).some(({ id }) => this.isShowRedPoint(id));
  }
}
