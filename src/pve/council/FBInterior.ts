import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CHALLENGE_CHANGES } from '../challengeTasks/challengeButton';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { sweepCost, NO_TEAM_FITS_TEXT, orderSweeps } from './councilOrders';
import { FBInteriorLogic, type InteriorRow } from './FBInteriorLogic';
import { InstanceListLogic } from '../InstanceListLogic';
import { interiorModes, MODE_CHANGES } from './interiorModes';
import { FBInteriorID } from './interiorRules';
import { turnPage } from '../turnPage';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const ACTIVE_UNTIL_TEXT = 108502;
const PRICE_TEXT = 108501;
const CARD_PRICE_SETTING = 915070;
const EXPERIENCE_LOST_TEXT = 919012;
const SWEEPS_READY_TEXT = 919014;
const NEVER_OPEN_LEVEL = 999;
const CAN_SWEEP = 0;
const OPENS_MODE = 1;
const LOCKED = 2;
/** Index of the elite battles in the endless trial: only their attempts can be bought. */
const ELITE_PART = 1;

type Card = UiOf<'ImperialHouse/com_main.lis_item_item'>;

/**
 * The war council: sweeps several modes at once (rewards without a battle), with the settings that the player has
 * chosen for each.
 */
export class FBInterior extends QF_Dialog<'ImperialHouse/com_main'> {
  private m_aryTem: InteriorRow[] = [];
  private cost = 0;

  constructor() {
    super('ImperialHouse/com_main');
    const { view } = this;
    view.getChild('text_dount').text = `${TemplateReader.getGameConfig(Setting.CRITICAL_SWEEPS)}%`;
    view.getChild('text_cost').text = TemplateReader.getLanguageById2(
      PRICE_TEXT,
      TemplateReader.getGameConfig(CARD_PRICE_SETTING),
    );
    view.getChild('lod_gold').url = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    const list = view.getChild('lis_item');
    list.setRenderer(this, this.drawMode);
    view.getChild('btn_left').onClick(this, () => turnPage(list, -1));
    view.getChild('btn_right').onClick(this, () => turnPage(list, 1));
    view.getChild('btn_set').onClick(this, () => openPanel(PanelManageIdx.FB_INTERIOR_CARD_SET, { tab: 1 }));
    view.getChild('btn_challenge').onClick(this, () => openPanel(PanelManageIdx.FB_INTERIOR_CHALLENGE));
    view.getChild('btn_one').onClick(this, this.onClickSweep);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    FBInteriorLogic.initDefaultInfo();
    const opensAt = ({ funId }: InteriorRow) => FunctionManage.inst.getOpenLV(funId);
    this.m_aryTem = FBInteriorLogic.rows
      .filter((row) => row.open !== 0 && opensAt(row) < NEVER_OPEN_LEVEL)
      .sort((a, b) => opensAt(a) - opensAt(b) || a.funId - b.funId);
    if (!this.m_aryTem.length) return false;
    super.onDisplay(record);
    this.view.setPage('c_cost', CharData.isColorGoldSwitch());
    if (!FBInteriorLogic.isActive) FBInteriorLogic.sendPlayerGetInteriorInfoReq();
    this.refresh();
    for (const change of MODE_CHANGES) GameEventManager.on(change, this, this.refreshSoon);
    for (const code of CHALLENGE_CHANGES) GameEventManager.onMsg(code, this, this.refreshSoon);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.showExpiry);
    return true;
  }

  override onHide(): void {
    super.onHide();
    FBInteriorLogic.sendPlayerSaveInteriorReq();
  }

  private refreshSoon(): void {
    timer.callLater(this, this.refresh);
  }

  private refresh(): void {
    const { view } = this;
    view.getChild('lis_item').numItems = this.m_aryTem.length;
    this.cost = this.m_aryTem.reduce((sum, row) => sum + sweepCost(row), 0);
    view.getChild('text_costNum').text = String(this.cost);
    view.getChild('btn_one').setPage('c_ani', FBInteriorLogic.isShowRedDot_Mopup());
    view.getChild('btn_challenge').showRedPoint(FBInteriorLogic.isShowRedDot_Challenge());
    this.showExpiry();
    GameEventManager.event(GameEventType.FB_INTERIOR_UPDATE_RED_DOT);
  }

  private showExpiry(): void {
    const { expire } = FBInteriorLogic.data;
    this.view.setPage('c_open', expire > CharData.time);
    this.view.getChild('text_limit').text = TemplateReader.getLanguageById2(
      ACTIVE_UNTIL_TEXT,
      TimeUtil.getDateTimeStr(expire, TimeUtil.ymd_hms),
    );
  }

  private drawMode(index: number, card: Card): void {
    const row = this.m_aryTem[index];
    const { id } = row;
    const isOpen = FBInteriorLogic.isOpen(row);
    const canSweep = FBInteriorLogic.isMopupFun(id);
    card.name = `mode_${id}`;
    card.setPage('c_state', !isOpen ? LOCKED : canSweep ? CAN_SWEEP : OPENS_MODE);
    const canBuy = isOpen && canSweep && FBInteriorLogic.isBuyFun(id);
    const field = id === FBInteriorID.SSMJ ? 2 : 1;
    card.setPage('c_input', canBuy ? field : 0);
    card.setPage('c_choose', isOpen && canSweep && (id === FBInteriorID.XB || id === FBInteriorID.SCDB));
    card.getChild('text_name').text = row.name;
    card.getChild('text_count').text = isOpen
      ? countText(row, canSweep)
      : TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, FunctionManage.inst.getOpenLV(row.funId));
    fillRewards(card.getChild('list_reward'), row.rewards);
    card.getChild('lod_gold').url = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    card.getChild('text_cost').text = String(sweepCost(row));
    const purchases = FBInteriorLogic.getSettingsValue(id);
    const input = card.getChild(`btn_input${field}`);
    // An update must not overwrite what the player is typing.
    if (!input.focused) input.text = String(purchases);
    input.offAll(this);
    input.on('leave', this, () => this.onInput(id, input.text));
    const setAction = (
      name: 'btn_ok' | 'btn_choose' | 'btn_sub1' | 'btn_sub2' | 'btn_add1' | 'btn_add2',
      then: () => void,
    ) => {
      const button = card.getChild(name);
      button.offAll(this);
      button.onClick(this, then);
    };
    setAction(`btn_sub${field}`, () => this.onOperValue(id, purchases - 1));
    setAction(`btn_add${field}`, () => this.onOperValue(id, purchases + 1));
    setAction('btn_choose', () => onClickChoose(id));
    setAction('btn_ok', () => this.onClickOK(row));
    const button = card.getChild('btn_ok');
    button.title = TemplateReader.getLanguageById(canSweep ? Text.SWEEP : Text.GO);
  }

  // Purchase of attempts

  private onOperValue(id: number, count: number): void {
    if (count < 0) return;
    if (lacksLegion(id)) prompt(Text.NO_LEGION);
    else if (count > FBInteriorLogic.getSurplusBuyValue(id)) prompt(Text.NO_ATTEMPT_LEFT);
    else if (!FBInteriorLogic.isMopup(id, ELITE_PART)) prompt(Text.NOTHING_TO_SWEEP);
    else this.setPurchases(id, count);
  }

  private onInput(id: number, text: string): void {
    const count = Math.min(Math.max(0, Math.floor(Number(text)) || 0), FBInteriorLogic.getSurplusBuyValue(id));
    // Redraw the field even if the count stays the same, so that it shows the stored number and not the typed text.
    if (count === FBInteriorLogic.getSettingsValue(id) || FBInteriorLogic.isMopup(id, ELITE_PART))
      this.setPurchases(id, count);
    else {
      prompt(Text.NOTHING_TO_SWEEP);
      this.refreshSoon();
    }
  }

  private setPurchases(id: number, count: number): void {
    FBInteriorLogic.setCount(id, count);
    this.refreshSoon();
  }

  // Sweeping one game mode (rewards without a battle)

  private onClickOK(row: InteriorRow): void {
    const { id } = row;
    if (lacksLegion(id)) prompt(Text.NO_LEGION);
    else if (!FBInteriorLogic.isMopupFun(id)) ManageBasis.PanelManage.Jump(row.pl_id, row.pl_param);
    else if (!FBInteriorLogic.isActive) prompt(Text.PRIVILEGE_IS_OVER);
    else if (FBInteriorLogic.getSurplusValue(id, undefined, true) <= 0)
      // The player gets new sweeps of "breaking the ranks" (`BZLL`) during the day, so "no attempt left" would be
      // wrong.
      prompt(id === FBInteriorID.BZLL ? Text.NOTHING_TO_SWEEP : Text.NO_ATTEMPT_LEFT);
    else if (!FBInteriorLogic.canOrder(row)) prompt(Text.NOTHING_TO_SWEEP);
    else if (id === FBInteriorID.SCDB && !isCardChoiceFixed())
      openPanel(PanelManageIdx.FB_INTERIOR_CARD_SET, { okHandler: (all: boolean) => sweep(row, all) });
    else this.confirmLoss([row], () => sweep(row, FBInteriorLogic.turnsAllCards));
  }

  // Sweeping all game modes at once (rewards without a battle)

  private onClickSweep(): void {
    if (!FBInteriorLogic.isActive) prompt(Text.PRIVILEGE_IS_OVER);
    else this.confirmLoss(this.m_aryTem, () => this.sendMopup());
  }

  private sendMopup(): void {
    const orders = this.m_aryTem
      .filter((row) => FBInteriorLogic.canOrder(row))
      .flatMap(({ id }) => {
        const text = FBInteriorLogic.getMopupInfo(id);
        return text ? [[id, text] as const] : [];
      });
    if (orders.length) orderSweeps(this.cost, Object.fromEntries(orders));
    else prompt(Text.NOTHING_TO_SWEEP);
  }

  /** Calls `onConfirm`. If the sweeps would give more experience than the player can get, asks him first. */
  private confirmLoss(rows: InteriorRow[], onConfirm: () => void): void {
    const losesExperience = rows.some(
      (row) =>
        FBInteriorLogic.canOrder(row) && interiorModes.get(row.id)?.overflows?.(FBInteriorLogic.getMopupValue(row.id)),
    );
    if (!losesExperience) onConfirm();
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.HIDEABLE_QUESTION,
        popupID: MessageBoxID.INTERIOR_GWLR_EXP,
        content: TemplateReader.getLanguageById(EXPERIENCE_LOST_TEXT),
        okHandler: Callback.of(null, onConfirm),
      });
  }
}

/**
 * Text about the remaining attempts. A mode that cannot be swept yet has the same text as in the list of battle modes.
 */
function countText({ id, funId }: InteriorRow, canSweep: boolean): string {
  const attemptsLeft = FBInteriorLogic.getSurplusValue(id);
  if (canSweep) return TemplateReader.getLanguageById2(SWEEPS_READY_TEXT, attemptsLeft);
  return InstanceListLogic.countText(funId) || TemplateReader.getLanguageById2(Text.ATTEMPTS_LEFT, attemptsLeft);
}

function sweep(row: InteriorRow, cards: boolean): void {
  const text = FBInteriorLogic.canOrder(row) ? FBInteriorLogic.getMopupInfo(row.id, cards) : '';
  if (text) orderSweeps(sweepCost(row, cards), { [row.id]: text });
  else prompt(text === null ? NO_TEAM_FITS_TEXT : Text.NOTHING_TO_SWEEP);
}

const lacksLegion = (id: number) => id === FBInteriorID.JTSL && !LegionData.isHaveLegion();
const isCardChoiceFixed = () => FBInteriorLogic.fields(FBInteriorID.SCDB)[3] === '1';

function onClickChoose(id: number): void {
  if (id === FBInteriorID.XB) openPanel(PanelManageIdx.FB_INTERIOR_XB);
  else openPanel(PanelManageIdx.COM_CHOOSE_BATCH, { fbId: FunctionManageIdx.INSTANCE_HERO_CHAPTER });
}
