import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { ResConfig } from '../core/ResConfig';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { PlayerLogic } from '../player/PlayerLogic';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import type { ComFunOpenParam } from './ComFunOpenParam';
import { type FunctionRow, isRewardClaimable, isRewardClaimed } from '../core/functionTargets';

const OPEN_NOW = Text.OPEN_NOW;
const NOW_OPEN_TEXT = 105755;
const UNLOCK_REWARD_TEXT = 105760;
const PICTURE = 'function';

/** Pages of the controller `c_state` of a listed game feature. */
enum ListedFeature {
  CLOSED,
  /** Unlocked, with a reward that the player has not claimed yet. */
  CLAIMABLE,
  DONE,
  /** Hides the level at which the game feature is unlocked. */
  TEASER,
}

/** Pages of the controller `c_state` of the window: the reward for the selected game feature. */
enum Reward {
  NOT_YET,
  CLAIMABLE,
  CLAIMED,
  NONE,
}

type Item = UiOf<'MainInterface/com_funReward.lst_fun_item'>;

const isOpen = (feature: FunctionRow) => FunctionManage.inst.IsOpen(feature.id);

/**
 * Lists game features that the player unlocks by his level. Each can have a reward, which the player claims here when
 * he has unlocked the game feature. `updeteInfo` shows the reward of the selected one.
 *
 * The window selects the first claimable reward. After each claimed reward, `onRewardTaken` selects the next one.
 */
export class ComFunOpenWindow extends QF_Window<'MainInterface/com_funReward'> {
  /** All game features with which the window was opened. `checkFun` chooses those that are listed (`m_aryFun`). */
  m_aryNeedFun: FunctionRow[] = [];
  /** The listed game features. The last one has `hideLv`: the player does not see yet at which level it is unlocked. */
  m_aryFun: (FunctionRow & { hideLv?: boolean })[] = [];
  /** The selected game feature. */
  m_curInfo: FunctionRow | null = null;
  private readonly list = this.view.getChild('lst_fun');

  constructor() {
    super('MainInterface/com_funReward');
    this.view.getChild('lod_bg').url = ResConfig.getImg(PICTURE);
    this.list.setVirtual();
    this.list.setRenderer(this, this.onRender);
    this.list.on('clickitem', this, this.onChoose);
    this.view
      .getChild('btn_get')
      .onClick(this, () => this.m_curInfo && PlayerLogic.sendPlayerGetFunctionRewardReq(this.m_curInfo.id));
  }

  override onDisplay(record: ComFunOpenParam | null = null): boolean {
    super.onDisplay(record);
    this.m_aryNeedFun = record?.aryFun ?? [];
    this.checkFun();
    this.scrowToView(false);
    GameEventManager.on(E.COMMON_OBTAINITEM_ONHIDE, this, this.onRewardTaken);
    GameEventManager.on(E.PLAYER_LV_UPDATE, this, this.onLevel);
    return true;
  }

  /** Lists the unlocked game features, the next one to unlock, and as a teaser the one after that. */
  private checkFun(): void {
    const features = this.m_aryNeedFun;
    const nextIndex = features.findIndex((feature) => !isOpen(feature));
    const isAllOpen = nextIndex < 0;
    this.m_aryFun = isAllOpen ? [...features] : features.slice(0, nextIndex + 1);
    const teaser = isAllOpen ? undefined : features[nextIndex + 1];
    if (teaser) this.m_aryFun.push({ ...teaser, hideLv: true });
    this.list.numItems = this.m_aryFun.length;
  }

  /** Selects and shows the game feature with the first claimable reward, otherwise the next one to unlock. */
  private scrowToView(animated: boolean): void {
    let index = this.m_aryFun.findIndex(isRewardClaimable);
    if (index < 0) index = this.m_aryFun.findIndex((feature) => !isOpen(feature));
    if (index >= 0) {
      // Keeps the previous game feature visible, too.
      this.list.scrollToView(Math.max(index - 1, 0), animated, true);
      this.list.selectedIndex = index;
      this.m_curInfo = this.m_aryFun[index];
    }
    this.updeteInfo();
  }

  /** Draws a game feature in the list: its name, its icon, and the level that unlocks it. */
  private onRender(index: number, row: UiObject): void {
    const item = row as Item;
    const feature = this.m_aryFun[index];
    item.data = index;
    item.setPage('c_state', this.checkState(feature));
    item.getChild('text_funName').text = feature.name;
    item.getChild('text_lv').text = isOpen(feature)
      ? TemplateReader.getLanguageById(OPEN_NOW)
      : TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, feature.lv);
    item.getChild('icon').url = ResConfig.getMainInterfaceRes(feature.icon);
  }

  private checkState(feature: FunctionRow & { hideLv?: boolean }): ListedFeature {
    if (feature.hideLv) return ListedFeature.TEASER;
    if (!isOpen(feature)) return ListedFeature.CLOSED;
    const hasReward = feature.targetReward && !isRewardClaimed(feature);
    return hasReward ? ListedFeature.CLAIMABLE : ListedFeature.DONE;
  }

  /** Shows the selected game feature's reward, and whether the player can claim it. */
  private updeteInfo(): void {
    const feature = this.m_curInfo ?? this.m_aryFun[0];
    if (!feature) return;
    const { view } = this;
    view.setPage('c_state', this.rewardState(feature));
    view.getChild('lod_feature').url = ResConfig.getMainInterfaceRes(feature.icon);

    const rewards = splitList(feature.targetReward);
    (['com_reward', 'com_reward2'] as const).forEach((name, i) => {
      const slot = view.getChild(name);
      slot.visible = !!rewards[i];
      if (rewards[i]) ComSlot.setComSlot(slot, rewards[i]).setOnClick(false);
    });
    view.getChild('text_title').text = TemplateReader.getLanguageById2(
      isOpen(feature) ? NOW_OPEN_TEXT : UNLOCK_REWARD_TEXT,
      feature.name,
    );
  }

  private rewardState(feature: FunctionRow): Reward {
    if (!feature.targetReward) return Reward.NONE;
    if (!isOpen(feature)) return Reward.NOT_YET;
    return this.checkState(feature) === ListedFeature.CLAIMABLE ? Reward.CLAIMABLE : Reward.CLAIMED;
  }

  private onChoose(item: UiObject): void {
    this.m_curInfo = this.m_aryFun[item.data as number];
    this.updeteInfo();
  }

  /** Called when the player has closed the window that shows the claimed reward. */
  private onRewardTaken(): void {
    this.list.refreshVirtualList();
    this.scrowToView(true);
  }

  /** A new level can unlock listed game features. */
  private onLevel(): void {
    this.checkFun();
    // `checkFun` has built a new list: select the same game feature in the new list.
    this.m_curInfo = this.m_aryFun.find(({ id }) => id === this.m_curInfo?.id) ?? null;
    this.updeteInfo();
  }
}
