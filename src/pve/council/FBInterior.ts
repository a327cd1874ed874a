import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { timer } from '../../engine/Timers';
import { CharData } from '../../player/CharData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CHALLENGE_CHANGES } from '../challengeTasks/challengeButton';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { AttemptPurchases, type ModeCard } from './AttemptPurchases';
import { sweepCost } from './councilOrders';
import { onClickSweep, onClickOK } from './councilSweeps';
import { FBInteriorLogic, type InteriorRow } from './FBInteriorLogic';
import { InstanceListLogic } from '../InstanceListLogic';
import { MODE_CHANGES } from './interiorModes';
import { FBInteriorID } from './interiorRules';
import { turnPage } from '../turnPage';
import type { UiObject } from '../../engine/ui/UiObject';
import { SAVE_ONLY_TAB } from './FBInteriorCardSetParam';

const ACTIVE_UNTIL_TEXT = 108502;
const PRICE_TEXT = 108501;
const CARD_PRICE_SETTING = 915070;
const SWEEPS_READY_TEXT = 919014;
const NEVER_OPEN_LEVEL = 999;
/** Pages of `c_state` for a mode. */
enum ModePage {
  CAN_SWEEP,
  OPENS_MODE,
  LOCKED,
}

/**
 * The war council: sweeps several modes at once (rewards without a battle), with the settings that the player has
 * chosen for each. `drawMode` draws a mode. A button sweeps one mode (`onClickOK`), another one all of them
 * (`onClickSweep`), see `councilSweeps.ts`.
 */
export class FBInterior extends QF_Dialog<'ImperialHouse/com_main'> {
  private m_aryTem: InteriorRow[] = [];
  private readonly purchases = new AttemptPurchases(() => this.refreshSoon());
  /** Gold for the sweeps of all modes together. */
  private totalCost = 0;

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
    view
      .getChild('btn_set')
      .onClick(this, () => openPanel(PanelManageIdx.FB_INTERIOR_CARD_SET, { tab: SAVE_ONLY_TAB }));
    view.getChild('btn_challenge').onClick(this, () => openPanel(PanelManageIdx.FB_INTERIOR_CHALLENGE));
    view.getChild('btn_one').onClick(this, () => onClickSweep(this.m_aryTem, () => this.totalCost));
  }

  /** Shows all modes that can be swept, and how long the player's privilege for it lasts. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    FBInteriorLogic.initDefaultInfo();
    // In the order in which the player's level unlocks the modes.
    const levelOf = ({ funId }: InteriorRow) => FunctionManage.inst.getOpenLV(funId);
    this.m_aryTem = FBInteriorLogic.rows
      .filter((row) => row.open !== 0 && levelOf(row) < NEVER_OPEN_LEVEL)
      .sort((a, b) => levelOf(a) - levelOf(b) || a.funId - b.funId);
    if (!this.m_aryTem.length) return false;
    super.onDisplay(record);
    // The price in the heading is in money. The window hides it where players pay with colour gold.
    this.view.setPage('c_cost', CharData.isColorGoldSwitch());
    // The server renews the expired privilege on this request.
    if (!FBInteriorLogic.hasPrivilege) FBInteriorLogic.sendPlayerGetInteriorInfoReq();
    this.refresh();

    for (const change of MODE_CHANGES) GameEventManager.on(change, this, this.refreshSoon);
    for (const code of CHALLENGE_CHANGES) GameEventManager.onMsg(code, this, this.refreshSoon);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.showExpiry);
    return true;
  }

  private refreshSoon(): void {
    timer.callLater(this, this.refresh);
  }

  /** Redraws all modes and the price of sweeping them together. */
  private refresh(): void {
    const { view } = this;
    view.getChild('lis_item').numItems = this.m_aryTem.length;
    this.totalCost = this.m_aryTem.reduce((sum, row) => sum + sweepCost(row), 0);
    view.getChild('text_costNum').text = String(this.totalCost);
    const canSweepAny = FBInteriorLogic.isShowRedDot_Mopup();
    view.getChild('btn_one').setPage('c_ani', canSweepAny);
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

  /**
   * Draws a game mode with its attempts, its rewards and the price of its sweeps. A mode that cannot be swept yet has a
   * button that opens it.
   */
  private drawMode(index: number, card: ModeCard): void {
    const row = this.m_aryTem[index];
    const { id } = row;
    const isOpen = FBInteriorLogic.isOpen(row);
    const canSweep = FBInteriorLogic.isMopupFun(id);
    const canBuyAttempts = isOpen && canSweep && FBInteriorLogic.isBuyFun(id);
    card.name = `mode_${id}`;
    const openPage = canSweep ? ModePage.CAN_SWEEP : ModePage.OPENS_MODE;
    card.setPage('c_state', isOpen ? openPage : ModePage.LOCKED);
    card.getChild('text_name').text = row.name;
    card.getChild('text_count').text = isOpen
      ? countText(row, canSweep)
      : TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, FunctionManage.inst.getOpenLV(row.funId));
    fillRewards(card.getChild('list_reward'), row.rewards);
    card.getChild('lod_gold').url = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    card.getChild('text_cost').text = String(sweepCost(row));
    this.purchases.draw(card, id, canBuyAttempts);

    // In these modes, the player chooses which stage is swept.
    const hasStages = id === FBInteriorID.XB || id === FBInteriorID.SCDB;
    card.setPage('c_choose', isOpen && canSweep && hasStages);
    this.setAction(card.getChild('btn_choose'), () => onClickChoose(id));

    // This button sweeps the mode or, if it cannot be swept yet, opens it.
    const mainButton = card.getChild('btn_ok');
    this.setAction(mainButton, () => onClickOK(row));
    mainButton.title = TemplateReader.getLanguageById(canSweep ? Text.SWEEP : Text.GO);
  }

  /** Sets what a button of a reused card does. */
  private setAction(button: UiObject, action: () => void): void {
    button.offAll(this);
    button.onClick(this, action);
  }

  override onHide(): void {
    super.onHide();
    FBInteriorLogic.sendPlayerSaveInteriorReq();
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

/** Opens the choice of the stage that is swept. */
function onClickChoose(id: number): void {
  if (id === FBInteriorID.XB) openPanel(PanelManageIdx.FB_INTERIOR_XB);
  else openPanel(PanelManageIdx.COM_CHOOSE_BATCH, { fbId: FunctionManageIdx.INSTANCE_HERO_CHAPTER });
}
