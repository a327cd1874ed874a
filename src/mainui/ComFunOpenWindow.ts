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

enum State {
  CLOSED,
  CLAIMABLE,
  TAKEN,
  TEASER,
}

type Item = UiOf<'MainInterface/com_funReward.lst_fun_item'>;

const isOpen = (row: FunctionRow) => FunctionManage.inst.IsOpen(row.id);

/** Lists the game features that the player will unlock, with a reward for each unlocked one. */
export class ComFunOpenWindow extends QF_Window<'MainInterface/com_funReward'> {
  m_aryNeedFun: FunctionRow[] = [];
  /** The listed game features. The last one has `hideLv`: the player does not see yet at which level it is unlocked. */
  m_aryFun: (FunctionRow & { hideLv?: boolean })[] = [];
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

  private onLevel(): void {
    this.checkFun();
    // `checkFun` has built a new list: select the same game feature in the new list.
    this.m_curInfo = this.m_aryFun.find(({ id }) => id === this.m_curInfo?.id) ?? null;
    this.updeteInfo();
  }

  private checkFun(): void {
    const firstClosed = this.m_aryNeedFun.findIndex((row) => !isOpen(row));
    this.m_aryFun = firstClosed < 0 ? [...this.m_aryNeedFun] : this.m_aryNeedFun.slice(0, firstClosed + 1);
    const next = firstClosed < 0 ? undefined : this.m_aryNeedFun[firstClosed + 1];
    if (next) this.m_aryFun.push({ ...next, hideLv: true });
    this.list.numItems = this.m_aryFun.length;
  }

  private checkState(row: FunctionRow & { hideLv?: boolean }): State {
    if (row.hideLv) return State.TEASER;
    if (!isOpen(row)) return State.CLOSED;
    return !row.targetReward || isRewardClaimed(row) ? State.TAKEN : State.CLAIMABLE;
  }

  private onRender(index: number, row: UiObject): void {
    const item = row as Item;
    const info = this.m_aryFun[index];
    item.data = index;
    item.setPage('c_state', this.checkState(info));
    item.getChild('text_funName').text = info.name;
    item.getChild('text_lv').text = isOpen(info)
      ? TemplateReader.getLanguageById(OPEN_NOW)
      : TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, info.lv);
    item.getChild('icon').url = ResConfig.getMainInterfaceRes(info.icon);
  }

  private onRewardTaken(): void {
    this.list.refreshVirtualList();
    this.scrowToView(true);
  }

  /** Selects the first reward that can be claimed, otherwise the next game feature to unlock. */
  private scrowToView(animated: boolean): void {
    let index = this.m_aryFun.findIndex(isRewardClaimable);
    if (index < 0) index = this.m_aryFun.findIndex((row) => !isOpen(row));
    if (index >= 0) {
      this.list.scrollToView(Math.max(index - 1, 0), animated, true);
      this.list.selectedIndex = index;
      this.m_curInfo = this.m_aryFun[index];
    }
    this.updeteInfo();
  }

  private onChoose(item: UiObject): void {
    this.m_curInfo = this.m_aryFun[item.data as number];
    this.updeteInfo();
  }

  private updeteInfo(): void {
    const row = this.m_curInfo ?? this.m_aryFun[0];
    if (!row) return;
    const { view } = this;
    view.setPage(
      'c_state',
      row.targetReward ? Math.min(this.checkState(row), isOpen(row) ? State.TAKEN : State.CLOSED) : State.TEASER,
    );
    const rewards = splitList(row.targetReward);
    (['com_reward', 'com_reward2'] as const).forEach((name, i) => {
      const slot = view.getChild(name);
      slot.visible = !!rewards[i];
      if (rewards[i]) ComSlot.setComSlot(slot, rewards[i]).setOnClick(false);
    });
    view.getChild('text_title').text = TemplateReader.getLanguageById2(
      isOpen(row) ? NOW_OPEN_TEXT : UNLOCK_REWARD_TEXT,
      row.name,
    );
  }
}
