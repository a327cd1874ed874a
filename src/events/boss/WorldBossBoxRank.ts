/*
 * Shows box rewards from the shared `WorldBossData.inst` in a virtual list and, separately, in a
 * row for the player. `UpData` runs on display and again on the message for a claimed box, and
 * gives the list only its length. The list then calls `drawRow` with an index, which reads the
 * entry at that position. Both kinds of row are filled by `showBox`.
 */
import { GameEventManager } from '../../core/GameEventManager';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import type { UiOf } from '../../engine/ui/UiComponent';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { type WorldBossBoxReward, WorldBossData } from '../WorldBossData';
import { nameWithLegion } from './bossLines';

/** What all players have found in their reward boxes, the latest first. */
export class WorldBossBoxRank extends QF_Window<'AcEvent/com_getBox'> {
  constructor() {
    super('AcEvent/com_getBox');
    this.view.getChild('lst_rewards').setRenderer(this, this.drawRow);
    this.view.getChild('lst_rewards').setVirtual();
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    this.UpData();
    GameEventManager.onMsg(Proto.API.ProtoWorldBoss_WorldBossGetRandomRewardReq, this, this.UpData);
    return true;
  }

  /** Lists the opened boxes, and the player's own one below the list if he has opened it. */
  private UpData(): void {
    const { worldBossBoxReward, MyBoxReward } = WorldBossData.inst;
    this.view.getChild('lst_rewards').numItems = worldBossBoxReward.length;
    const ownRow = this.view.getChild('com_my');
    ownRow.visible = !!MyBoxReward;
    if (MyBoxReward) showBox(ownRow, MyBoxReward);
  }

  private drawRow(index: number, row: UiOf<'AcEvent/boss_box'>): void {
    const box = WorldBossData.inst.worldBossBoxReward[index];
    row.setPage('c_bg', index % 2);
    showBox(row, box);
    const area = row.getChild('img_click');
    // A virtual list reuses its row components for other indexes, so the handler for the earlier
    // box has to go first. Otherwise one tap could open the details of several boxes.
    area.offAll(this);
    area.onClick(this, () => openPanel(PanelManageIdx.COMMON_ITEM_VIEWINFOPOPUP, { str: box.reward }));
  }
}

/** Shows who has opened a box, and what was in it. */
function showBox(row: UiOf<'AcEvent/boss_box'>, box: WorldBossBoxReward): void {
  // "type:id:count"
  const [, item = '', count = ''] = box.reward.split(':');
  PlayerHeadFrameLogic.showHeadOf(row.getChild('com_head'), box.headFrame);
  row.getChild('text_name').text = nameWithLegion(box);
  row.getChild('lod_item').url = ResConfig.getUItemIconUrl(item);
  // `1:2005:30` gives the icon of item `2005` and the text `X30`. `count` is a string, so a count
  // of `0` still shows as `X0`.
  row.getChild('text_num').text = count ? `X${count}` : '';
}
