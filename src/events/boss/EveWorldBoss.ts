import { ActivityLogic } from '../../activity/ActivityLogic';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import type { UiComponent } from '../../engine/ui/UiComponent';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { EventPage } from '../EventPage';
import type { EventRecord } from '../eventRows';
import { BossState, WorldBossData } from '../WorldBossData';
import { onBossChange } from './bossNews';

/** Fourth field of a reward that a festival adds. */
const FESTIVAL_EXTRA = '-1';
/** Corner marks of a reward's icon. */
const NO_MARK = 0;
const EXTRA_MARK = 1;

/** Page of the event dialog: the world boss. */
export class EveWorldBoss extends EventPage<'AcEvent/Com_boss'> {
  /** Each reward is "type:id:count" or, if a festival adds it, "type:id:count:-1". */
  private rewards: string[] = [];

  constructor() {
    super('AcEvent/Com_boss');
    this.view.getChild('lod_pic').url = ResConfig.WORLD_BOSS_BG;
    this.view.getChild('lst_item').setRenderer(this, this.drawReward);
    this.view.getChild('btn_go').onClick(this, () => openPanel(PanelManageIdx.WORLD_BOSS));
  }

  override onDisplay(record?: EventRecord): boolean {
    super.onDisplay(record);
    onBossChange(this, this.update);
    return true;
  }

  protected override showRewards(rewards: string): void {
    this.rewards = splitList(`${rewards}${ActivityLogic.getActivityHolidayWelfare()}`);
    this.view.getChild('lst_item').numItems = this.rewards.length;
  }

  /** The button opens the boss's window. On the server's first day, that window offers a reward box before he comes. */
  protected update(): void {
    const data = WorldBossData.inst;
    const isCurrentBoss = data.worldBossOpenId === WorldBossData.WMAPBoss;
    const button = this.view.getChild('btn_go');
    button.enabled =
      data.isFirstServerDayDay() || (isCurrentBoss && data.worldBossStatuInfo.state !== BossState.CLOSED);
    button.showRedPoint(button.enabled && data.isShowRedPoint(WorldBossData.WMAPBoss));
  }

  private drawReward(index: number, slot: UiComponent): void {
    const [type, id, count, extra] = this.rewards[index].split(':');
    ComSlot.setComSlot(slot, `${type}:${id}:${count}`).setAngleMark(extra === FESTIVAL_EXTRA ? EXTRA_MARK : NO_MARK);
  }
}
