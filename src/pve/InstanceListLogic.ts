import { FunctionManage } from '../core/FunctionManage';
import type { FunctionManageIdx } from '../core/FunctionManageIdx';
import { TemplateReader } from '../core/TemplateReader';

/** What the list of campaigns shows of a mode. */
interface InstanceEntry {
  /** Attempts, resets or whatever the mode counts, that are left today. */
  left?(): number;
  red(): boolean;
  /** Asks now what waits for its time after the login. */
  askNow?(): void;
}

/** The modes of the list, by their function. Each adds itself. */
export const instanceEntries = new Map<number, InstanceEntry>();

export class InstanceListLogic {
  private static _inst: InstanceListLogic | null = null;

  static get inst(): InstanceListLogic {
    return (InstanceListLogic._inst ??= new InstanceListLogic());
  }

  static getSurplusCount(functionId: FunctionManageIdx | number): number {
    return instanceEntries.get(functionId)?.left?.() ?? 0;
  }

  /** What the mode counts, and how much of it is left; nothing for what the list does not show. */
  static countText(functionId: number): string {
    const row = TemplateReader.getTemplateById(TemplateReader.FB_LIST, functionId);
    return row ? TemplateReader.formate2(row.desc2, [InstanceListLogic.getSurplusCount(functionId)]) : '';
  }

  isShowRedPoint(functionId: FunctionManageIdx | number): boolean {
    return !!FunctionManage.inst.IsOpen(functionId) && !!instanceEntries.get(functionId)?.red();
  }

  isShowRedDot(): boolean {
    return TemplateReader.getTemplateArray(TemplateReader.FB_LIST).some(({ id }) => this.isShowRedPoint(id));
  }
}
