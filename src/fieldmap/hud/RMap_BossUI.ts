import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { PalaceData } from '../../court/PalaceData';
import type { UiOf } from '../../engine/ui/UiComponent';
import { BossState, WorldBossData } from '../../events/WorldBossData';
import { WorldBossLogic } from '../../events/WorldBossLogic';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import type { Rect } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { BOSS_KEY } from '../rules';

const { API } = Proto;
const COMES_IN_TEXT = 918005;
const BUFFS_TEXT = 108326;
const BOSS_TREASURE = 2;
const BUTTONS = ['btn_buff', 'btn_boss', 'btn_killAward', 'btn_rank'] as const;

/**
 * Part of the interface for the boss of the treasure map: when he appears, where he is, and the buttons for his
 * rankings.
 */
export class RMap_BossUI {
  BeforeBossStatu: BossState = BossState.WAITS;

  constructor(
    private readonly view: UiOf<'MainInterface/MainInterface_RMapLeft.com_zcBoss'>,
    /**
     * Called when the state of the boss changes. `RMap_LeftUI` then updates its list of map features, which has an
     * entry for the fight against the boss.
     */
    private readonly changed: () => void,
  ) {
    view.getChild('btn_boss').onClick(this, () => ResouMapData.TiledResInt?.MapMarchingJump(BOSS_KEY));
    view.getChild('btn_rank').onClick(this, () => openPanel(PanelManageIdx.WORLD_BOSS_RANK, { tab: 1 }));
    view.getChild('btn_killAward').onClick(this, () => openPanel(PanelManageIdx.WORLD_BOSS_RANK, { tab: 2 }));
    view.getChild('btn_buff').onClick(this, () => openPanel(PanelManageIdx.WORLD_BOSS_BUFF));
  }

  onDisplay(): void {
    this.BeforeBossStatu = WorldBossData.inst.worldBossStatuInfo.state;
    this.TimeUpData(false);
    this.BuffUpData();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.TimeUpData, [true]);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossInitReq, this, this.BuffUpData);
    GameEventManager.onMsg(API.ProtoWorldBoss_WorldBossBugBuffReq, this, this.BuffUpData);
  }

  onHide(): void {
    GameEventManager.offAllCaller(this);
    this.view.setPage('c_state', BossState.WAITS);
  }

  TimeUpData(raise: boolean): void {
    const { worldBossOpenId, worldBossStatuInfo: boss, IsGetDamageRewards } = WorldBossData.inst;
    const isElsewhere = worldBossOpenId === WorldBossData.WMAPBoss;
    if (isElsewhere || !FunctionManage.inst.IsOpen(FunctionManageIdx.RMAP_BOSS) || SysGameConfig.GUIDE_ONGOING) {
      this.show(BossState.CLOSED, raise);
      this.BeforeBossStatu = BossState.CLOSED;
      return;
    }
    const state: BossState = boss.state;
    if (this.BeforeBossStatu === BossState.CLOSED && state <= BossState.OVER) {
      WorldBossLogic.sendWorldBossGetInto();
      WorldBossLogic.sendWorldBossInit();
      WorldBossLogic.sendWorldBossRankAward();
    }
    if (this.BeforeBossStatu === BossState.WAITS && state === BossState.FIGHTS)
      ResouMapData.TiledResInt?.MapMarchingJump(BOSS_KEY);
    this.BeforeBossStatu = state;
    const now = CharData.time;
    if (state === BossState.WAITS) {
      const remainingTime = TimeUtil.numberToTime1(Math.max(0, boss.time - now));
      this.view.getChild('text_time').text = TemplateReader.getLanguageById2(COMES_IN_TEXT, remainingTime);
    }
    const isOver = state > BossState.FIGHTS;
    const page = !isOver
      ? state
      : PalaceData.inst.TreasureState(BOSS_TREASURE, now) === 1
        ? BossState.OVER
        : BossState.CLOSED;
    if (page === BossState.FIGHTS || page === BossState.OVER)
      this.view.getChild('btn_rank').showRedPoint(IsGetDamageRewards.call(WorldBossData.inst));
    this.show(page, raise);
  }

  private show(page: BossState, raise: boolean): void {
    if (this.view.getController('c_state').selectedIndex === (page as number)) return;
    this.view.setPage('c_state', page);
    this.changed();
    if (raise) GameEventManager.event(GameEventType.RMAP_CHANGE_UI);
  }

  private BuffUpData(): void {
    const count = WorldBossData.inst.worldBossInfo?.buffCount ?? 0;
    this.view.getChild('btn_buff').getChild('text_buff').text = TemplateReader.getLanguageById2(BUFFS_TEXT, count);
  }

  /** The rectangle on the stage that contains all visible buttons. */
  getRect(): (Rect & { objName: string })[] {
    const shown = BUTTONS.map((name) => this.view.getChild(name)).filter((button) => button.effectivelyVisible);
    if (!shown.length) return [];
    const left = Math.min(...shown.map(({ x }) => x));
    const top = Math.min(...shown.map(({ y }) => y));
    const from = this.view.localToStage(left, top);
    const to = this.view.localToStage(
      Math.max(...shown.map(({ x, width }) => x + width)),
      Math.max(...shown.map(({ y, height }) => y + height)),
    );
    return [{ objName: shown[0].name, x: from.x, y: from.y, width: to.x - from.x, height: to.y - from.y }];
  }
}
