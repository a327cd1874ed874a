import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { TemplateReader } from '../../core/TemplateReader';
import { MOST_STARS } from '../../core/stageStars';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { VipData } from '../../shop/vip/VipData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { buyAttempts } from '../instanceFight';
import { InstanceWJSLLogic, type EliteStage } from './InstanceWJSLLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const BATTLE_TYPE = BattleType.COMBAT_TYPE_WJ_ELITE;
const ATTEMPTS_TEXT = 109097;
const NO_MORE_TEXT = 109098;
const NEEDS_TRIAL_TEXT = 906016;

/**
 * Window with the elite battles (stages) of the endless trial. They are unlocked one after another, by the player's
 * level and by his record in the trial. The first victory is rewarded, and three stars allow sweeps (victories without
 * a battle). `update` draws the list of stages, and the selected stage with its buttons.
 */
export class InstanceWJElite extends QF_Window<'FuBen/EliteWJ'> {
  private readonly SLElite = TemplateReader.getTemplateArray(TemplateReader.FBSHILIAN_ELITE);
  private selected = 0;

  constructor() {
    super('FuBen/EliteWJ');
    const { view } = this;
    const list = view.getChild('lst_boss');
    list.setVirtual();
    list.setRenderer(this, this.drawBoss);
    view.getChild('btn_receive').onClick(this, () => InstanceWJSLLogic.sendCampainReward(this.stage.id));
    view.getChild('btn_battle').onClick(this, () => this.checkAttempts() && InstanceWJSLLogic.fightElite(this.stage));
    view
      .getChild('btn_sweep')
      .onClick(this, () => this.checkAttempts() && InstanceWJSLLogic.sendSweepReward(this.stage.id));
    view.getChild('btn_add2').onClick(this, this.getBuyCountPage);
  }

  /** Opens at the last unlocked stage. When another window has closed in front, the selection stays. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    // After a battle, the last unlocked stage is selected again: a victory may have unlocked it.
    const keepsSelection = !!record?.isPanelBack;
    if (!keepsSelection) this.selected = Math.max(InstanceWJSLLogic.getMaxPassLevel() - 1, 0);
    this.update();
    if (!keepsSelection) this.view.getChild('lst_boss').scrollToView(Math.max(0, this.selected - 1));
    GameEventManager.on(GameEventType.INSTANCE_WJSL_ELITE_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.update, []);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /**
   * Draws the list of stages, and the selected stage: its boss, its rewards, and the buttons to fight, sweep and claim.
   */
  private update(): void {
    const { view, stage, selected } = this;
    const list = view.getChild('lst_boss');
    list.numItems = this.SLElite.length;
    list.selectedIndex = selected;
    ComFunConfig.createHeroSpineAni(view.getChild('lod_hero'), null, stage.hero);

    const victory = InstanceWJSLLogic.m_GQData?.[selected];
    const isClaimable = !!victory?.isClaimable;
    const isClaimed = !!victory && !isClaimable;
    const canSweep = victory?.stars === MOST_STARS;
    view.setPage('c_state', canSweep);
    const claimButton = view.getChild('btn_receive');
    claimButton.enabled = isClaimable;
    claimButton.showRedPoint(isClaimable);
    claimButton.title = TemplateReader.getLanguageById(isClaimed ? Text.CLAIMED : Text.CLAIM);
    const fightButton = view.getChild('btn_battle');
    fightButton.enabled = this.isUnlocked(selected);
    fightButton.showRedPoint(this.canWin(selected));

    fillRewards(view.getChild('list_dropFirst'), stage.rewardFirst);
    fillRewards(view.getChild('list_drop'), stage.reward);
    const isStrongEnough = CharData.getTotalPower() >= stage.power;
    const power = view.getChild('text_power');
    power.text = ComFunConfig.frameValue2(stage.power);
    power.color = isStrongEnough ? GameDataConfig.RGB_C_ZiSeManZuLvColor : GameDataConfig.RGB_C_JINGSHIHONGColor;
    view.getChild('title_arena').text = TemplateReader.getLanguageById2(
      ATTEMPTS_TEXT,
      VipData.getSurplusValue(BATTLE_TYPE),
    );
  }

  private get stage() {
    return this.SLElite[this.selected];
  }

  /** Whether the player can fight this stage. Stages that he has won stay unlocked. */
  private isUnlocked(index: number): boolean {
    return !!InstanceWJSLLogic.m_GQData?.[index] || index < InstanceWJSLLogic.getMaxPassLevel();
  }

  /** Whether a stage gets a red dot: the last unlocked one, if it was never won and the player is strong enough. */
  private canWin(index: number): boolean {
    const isLastUnlocked = index === InstanceWJSLLogic.getMaxPassLevel() - 1;
    return (
      isLastUnlocked &&
      !InstanceWJSLLogic.m_GQData?.[index] &&
      this.SLElite[index].power <= CharData.getTotalPower() &&
      VipData.getSurplusValue(BATTLE_TYPE) > 0
    );
  }

  /** Draws a stage in the list: its boss with the player's stars, or what the player needs to unlock it. */
  private drawBoss(index: number, item: UiOf<'FuBen/EliteWJ.lst_boss_item'>): void {
    const stage = this.SLElite[index];
    const victory = InstanceWJSLLogic.m_GQData?.[index];
    ComSlot.setComSlot(item.getChild('com_boss'), `${GameDataConfig.COST_TYPE_HERO}:${stage.hero}`).setOnClick(false);
    item.getChild('text_name').text = stage.name;
    item.setPage('c_state', this.isUnlocked(index));
    item.getChild('com_star').setPage('c_star', victory?.stars ?? 0);
    item.getChild('text_lock').text = conditionOf(stage);
    item.showRedPoint(!!victory?.isClaimable || this.canWin(index));
    item.offAll(this);
    item.onClick(this, () => {
      this.selected = index;
      this.update();
    });
  }

  private getBuyCountPage(): void {
    buyAttempts(BATTLE_TYPE);
  }

  /**
   * Whether an attempt is left today. If not, offers to buy one. A player who has bought all that his VIP level allows
   * learns whether a higher level allows more.
   */
  private checkAttempts(): boolean {
    if (VipData.getSurplusValue(BATTLE_TYPE) > 0) return true;
    const mostPurchases = VipData.getMaxBuyValue(BATTLE_TYPE);
    const canBuy = mostPurchases > VipData.getBuyCount(BATTLE_TYPE);
    const hasMoreAtHigherVip = VipData.getNextVipLv(VipData.TYPE_SHILIANELITE, mostPurchases) !== -1;

    // Opens the question whether to buy an attempt.
    if (canBuy) this.getBuyCountPage();
    else if (!hasMoreAtHigherVip) prompt(NO_MORE_TEXT);
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById(Text.SEE_VIP),
        okHandler: Callback.of(null, () => openPanel(PanelManageIdx.RECHARGE_DLG)),
      });
    return false;
  }
}

/** Says what the player still needs to unlock an elite stage. */
function conditionOf({ userLv: neededLevel, shilianNum: neededTrialStage }: EliteStage): string {
  if (CharData.lv < neededLevel) return TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, neededLevel);
  const trialRecord = InstanceWJSLLogic.m_data?.maxPass ?? 0;
  return trialRecord < neededTrialStage
    ? TemplateReader.getLanguageById2(NEEDS_TRIAL_TEXT, neededTrialStage)
    : TemplateReader.getLanguageById(Text.STAGE_BEFORE_FIRST);
}
