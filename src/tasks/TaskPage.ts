import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SysGameConfig } from '../core/SysGameConfig';
import type { UiComponent } from '../engine/ui/UiComponent';
import { UiPackage } from '../engine/ui/UiPackage';
import { ComponentBasis } from '../ui/framework/ComponentBasis';
import type { TaskDlgData } from './TaskDlgData';

/** What the task dialog expects of a page, whatever it shows. */
export type AnyTaskPage = UiComponent & { onDisplay(record: TaskDlgData | null): boolean; onHide(): void };

/** A page of the task dialog, made once. `onDisplay` runs with the dialog's record whenever its tab is chosen, `onHide` when it is left. */
export abstract class TaskPage<K extends string = string> extends ComponentBasis<K> {
  constructor(component: string, pkg = 'Task') {
    super();
    this.opaque = false;
    this.m_comBase = UiPackage.create(pkg, component) as UiComponent<K>;
    this.addChild(this.m_comBase);
    this.setSize(this.m_comBase.width, this.m_comBase.height);
  }

  /** Runs when the player has a new level. */
  protected onLevel(method: () => void): void {
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, this, ({ resID }: { resID: number }) => {
      if (resID === SysGameConfig.PLAYER_ATTR_LV) method.call(this);
    });
  }

  /** Leads to where a task is done. */
  protected follow({ pl_id, pl_param }: { pl_id: string; pl_param: string }): void {
    const panels = ManageBasis.PanelManage;
    if (pl_id) panels.Jump(pl_id, pl_param, panels.getPanelById(PanelManageIdx.TASK_DLG, false));
  }
}
