import { ActivityLogic } from '../../activity/ActivityLogic';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { Page } from '../../ui/framework/Page';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { EventRecord, EventRow } from '../eventRows';
import { BossState, WorldBossData } from '../WorldBossData';
import { listen } from './bossNews';

/** The boss of the whole server among its events. */
export class EveWorldBoss extends Page<'AcEvent/Com_boss'> {
  private rewards: string[] = [];

  constructor() {
    super('AcEvent/Com_boss');
    this.view.getChild('lod_pic').url = ResConfig.WORLD_BOSS_BG;
    this.view.getChild('lst_item').setRenderer(this, this.drawReward);
    this.view.getChild('btn_go').onClick(this, () => openPanel(PanelManageIdx.WORLD_BOSS));
  }

  override onDisplay(record?: EventRecord): boolean {
    this.onHide();
    const row = record as EventRow | null;
    this.view.text = row?.describe ?? '';
    this.rewards = splitList(`${row?.rewards ?? ''}${ActivityLogic.getActivityHolidayWelfare(true)}`);
    this.UpData();
    listen(this, this.UpData);
    return true;
  }

  private UpData(): void {
    const data = WorldBossData.inst;
    const isCurrent = data.worldBossOpenId === WorldBossData.WMAPBoss;
    const button = this.view.getChild('btn_go');
    button.enabled = data.isFirstServerDayDay() || (isCurrent && data.worldBossStatuInfo.state !== BossState.CLOSED);
    button.showRedPoint(button.enabled && data.isShowRedPoint(WorldBossData.WMAPBoss));
    this.view.getChild('lst_item').numItems = this.rewards.length;
  }

  private drawReward(index: number, slot: UiComponent): void {
    const [type, id, count, mark] = this.rewards[index].split(':');
    ComSlot.setComSlot(slot, `${type}:${id}:${count}`).setAngleMark(mark === '-1' ? 1 : 0);
  }
}
