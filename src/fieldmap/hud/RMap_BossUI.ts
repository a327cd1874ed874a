import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { TimeUtil } from '../../core/TimeUtil';
import { BOSS_TREASURE, TreasureStage } from '../../court/BaseTreasureClass';
import { PalaceData } from '../../court/PalaceData';
import type { UiOf } from '../../engine/ui/UiComponent';
import { BossState, WorldBossData } from '../../events/WorldBossData';
import { WorldBossLogic } from '../../events/WorldBossLogic';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import type { Rect } from '../grid';
import { ResouMapData } from '../ResouMapData';
import { BOSS_KEY } from '../rules';

// The boss of the treasure map appears at certain times, and all players of the server fight him together. This part of
// the interface counts down to his arrival, and then leads to him and to the windows with the damage ranking and its
// rewards.
//
// `TimeUpData` runs every second. It shows the state of the boss (`BossState`), requests his data when this feature
// opens, and moves the view to him when he appears.

const { API } = Proto;
const COMES_IN_TEXT = 918005;
const BUFFS_TEXT = 108326;
const BUTTONS = ['btn_buff', 'btn_boss', 'btn_killAward', 'btn_rank'] as const;

/** Part of the interface of the treasure map for the boss. */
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

  /**
   * Shows what the boss is doing: coming soon, on the map, or defeated with a treasure to follow. Called every second.
   * `raise`: whether to notify the classes that avoid the places of the visible buttons.
   */
  TimeUpData(raise: boolean): void {
    const { view, BeforeBossStatu: stateBefore } = this;
    const { worldBossStatuInfo: boss } = WorldBossData.inst;
    const isHidden = isBossHidden();
    const state = isHidden ? BossState.CLOSED : boss.state;
    this.BeforeBossStatu = state;
    const hasJustOpened = stateBefore === BossState.CLOSED && state <= BossState.OVER;
    if (hasJustOpened) {
      // Nothing was requested while this feature was closed.
      WorldBossLogic.sendWorldBossGetInto();
      WorldBossLogic.sendWorldBossInit();
      WorldBossLogic.sendWorldBossRankAward();
    }
    const hasJustAppeared = stateBefore === BossState.WAITS && state === BossState.FIGHTS;
    if (hasJustAppeared) ResouMapData.TiledResInt?.MapMarchingJump(BOSS_KEY);

    const shownState = isHidden ? BossState.CLOSED : shownStateOf(state);
    if (shownState === BossState.WAITS) {
      const remainingTime = TimeUtil.numberToTime1(Math.max(0, boss.time - CharData.time));
      view.getChild('text_time').text = TemplateReader.getLanguageById2(COMES_IN_TEXT, remainingTime);
    }
    // The button for the ranking, which is there from the fight on, gets a red dot while the player can claim rewards.
    const hasRanking = shownState === BossState.FIGHTS || shownState === BossState.OVER;
    if (hasRanking) view.getChild('btn_rank').showRedPoint(WorldBossData.inst.IsGetDamageRewards());
    const isShownAlready = view.getController('c_state').selectedIndex === (shownState as number);
    if (isShownAlready) return;
    view.setPage('c_state', shownState);
    this.changed();
    if (raise) GameEventManager.event(GameEventType.RMAP_CHANGE_UI);
  }

  private BuffUpData(): void {
    const count = WorldBossData.inst.worldBossInfo?.buffCount ?? 0;
    this.view.getChild('btn_buff').getChild('text_buff').text = TemplateReader.getLanguageById2(BUFFS_TEXT, count);
  }

  /** The rectangle on the stage that contains all visible buttons. */
  getRect(): (Rect & { objName: string })[] {
    const visible = BUTTONS.map((name) => this.view.getChild(name)).filter((button) => button.effectivelyVisible);
    if (!visible.length) return [];
    const left = Math.min(...visible.map(({ x }) => x));
    const top = Math.min(...visible.map(({ y }) => y));
    const right = Math.max(...visible.map(({ x, width }) => x + width));
    const bottom = Math.max(...visible.map(({ y, height }) => y + height));
    const from = this.view.localToStage(left, top);
    const to = this.view.localToStage(right, bottom);
    return [{ objName: visible[0].name, x: from.x, y: from.y, width: to.x - from.x, height: to.y - from.y }];
  }
}

/**
 * Whether the player cannot follow the boss here: the boss is on the world map, or the player has not unlocked him yet.
 */
function isBossHidden(): boolean {
  const isOnWorldMap = WorldBossData.inst.worldBossOpenId === WorldBossData.WMAPBoss;
  const isLocked = !FunctionManage.inst.IsOpen(FunctionManageIdx.RMAP_BOSS);
  return isOnWorldMap || isLocked || SysGameConfig.GUIDE_ONGOING;
}

/** The state that the interface shows. A defeated boss is shown until his treasure opens. */
function shownStateOf(state: BossState): BossState {
  if (state <= BossState.FIGHTS) return state;
  const isTreasureAnnounced = PalaceData.inst.TreasureState(BOSS_TREASURE, CharData.time) === TreasureStage.ANNOUNCED;
  return isTreasureAnnounced ? BossState.OVER : BossState.CLOSED;
}
