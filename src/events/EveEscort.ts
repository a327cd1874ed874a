/*
 * Fills an event page with the player's remaining carts and raids and a row of reward slots. The
 * constructor sets what stays the same. On each display the base class calls `showRewards` and
 * then `update`, so the rewards are stored before `update` sizes the list from them. `drawReward`
 * then reads the same array by slot index.
 */
import { explain } from '../core/explain';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiComponent } from '../engine/ui/UiComponent';
import { Proto } from '../proto/Proto';
import { ComSlot } from '../ui/widgets/ComSlot';
import { EscortData } from './EscortData';
import { EventPage } from './EventPage';
import type { EventRecord } from './eventRows';
import { IsDoubleHours } from './escortDoubleHours';

const { API } = Proto;
const HELP_TEXT = 9900041;
const PICTURE = 'res/bg/faction/bg_express.png';
/** Corner mark "×2" of a reward, and the value for no mark. */
const DOUBLE_MARK = 6;
const NO_MARK = 0;
/**
 * Both buttons open the same window; this number chooses its tab.
 */
const OWN_CARTS_TAB = 1;
const RAIDS_TAB = 2;

/** Page of the event dialog: escorts. */
export class EveEscort extends EventPage<'AcEvent/Com_express'> {
  private rewards: string[] = [];

  constructor() {
    super('AcEvent/Com_express');
    const { view } = this;
    view.getChild('lod_pic').url = PICTURE;
    view.getChild('lst_item').setRenderer(this, this.drawReward);
    view.getChild('btn_express').onClick(this, () => openPanel(PanelManageIdx.EVENT_ESCORT, { tab: OWN_CARTS_TAB }));
    view.getChild('btn_plundertime').onClick(this, () => openPanel(PanelManageIdx.EVENT_ESCORT, { tab: RAIDS_TAB }));
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
  }

  /** Shows the page, and updates it when the player's attempts or the hours with double rewards change. */
  override onDisplay(record?: EventRecord): boolean {
    super.onDisplay(record);
    // The base class has already drawn the page once by now, so these listeners serve only later
    // changes.
    GameEventManager.on(GameEventType.ESCORT_DOUBLE_TIME, this, this.update);
    for (const code of [
      API.ProtoEscort_EscortGetBaseEscortInfoReq,
      API.ProtoEscort_EscortReceiveEscortAwardReq,
      API.ProtoEscort_EscortReceiveEscortLvAwardReq,
    ])
      GameEventManager.onMsg(code, this, this.update);
    return true;
  }

  /**
   * Only stores the rewards instead of filling the slots as the base class does, because each slot
   * here also needs a corner mark.
   */
  protected override showRewards(rewards: string): void {
    this.rewards = splitList(rewards);
  }

  /** Shows how many carts and raids the player has left today, and the rewards of a cart. */
  protected update(): void {
    const { view } = this;
    const data = EscortData.inst;
    // Called below without its class as `this`, so it must not depend on `this`.
    const language = TemplateReader.getLanguageById2;
    view.getChild('text_expresstime').text = language(Text.ESCORTS_LEFT, data.overEscortNum, data.maxEscortNum);
    view.getChild('text_plundertime').text = language(Text.RAIDS_LEFT, data.overKEscortNum, data.maxKEscortNum);
    // `drawReward` is reached only through the list, so this is set on every update, even when the
    // count stays the same.
    view.getChild('lst_item').numItems = this.rewards.length;
    view.getChild('btn_express').showRedPoint(data.isShowEscortRedDot());
    view.getChild('btn_plundertime').showRedPoint(data.isShowPlunderRedDot());
  }

  private drawReward(index: number, slot: UiComponent): void {
    const areDoubled = IsDoubleHours();
    // Sets the mark in both cases, 6 or 0, so that a slot drawn during double hours doesn't keep
    // it afterwards.
    ComSlot.setComSlot(slot, this.rewards[index]).setAngleMark(areDoubled ? DOUBLE_MARK : NO_MARK);
  }
}
