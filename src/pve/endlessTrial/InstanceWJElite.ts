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
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { VipData } from '../../shop/VipData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { buyAttempts } from '../instanceFight';
import { InstanceWJSLLogic } from './InstanceWJSLLogic';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const BATTLE_TYPE = BattleType.COMBAT_TYPE_WJ_ELITE;
const ATTEMPTS_TEXT = 109097;
const NO_MORE_TEXT = 109098;
const NEEDS_TRIAL_TEXT = 906016;
const MOST_STARS = 3;

/**
 * Window with the elite battles (stages) of the endless trial: the first victory is rewarded, and three stars allow
 * sweeps (victories without a battle).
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

  private get stage() {
    return this.SLElite[this.selected];
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    // A victory may have unlocked the next stage, so the newest stage is selected again.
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

  private update(): void {
    const list = this.view.getChild('lst_boss');
    list.numItems = this.SLElite.length;
    list.selectedIndex = this.selected;
    this.showStage();
  }

  private canWin(index: number): boolean {
    return (
      index === InstanceWJSLLogic.getMaxPassLevel() - 1 &&
      !InstanceWJSLLogic.m_GQData?.[index] &&
      this.SLElite[index].power <= CharData.getTotalPower() &&
      VipData.getSurplusValue(BATTLE_TYPE) > 0
    );
  }

  private drawBoss(index: number, item: UiOf<'FuBen/EliteWJ.lst_boss_item'>): void {
    const { hero, name, userLv, shilianNum } = this.SLElite[index];
    const won = InstanceWJSLLogic.m_GQData?.[index];
    const isOpen = !!won || index < InstanceWJSLLogic.getMaxPassLevel();
    ComSlot.setComSlot(item.getChild('com_boss'), `${GameDataConfig.COST_TYPE_HERO}:${hero}`).setOnClick(false);
    item.getChild('text_name').text = name;
    item.setPage('c_state', isOpen);
    item.getChild('com_star').setPage('c_star', won?.stars ?? 0);
    item.getChild('text_lock').text =
      CharData.lv < userLv
        ? TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, userLv)
        : (InstanceWJSLLogic.m_data?.maxPass ?? 0) < shilianNum
          ? TemplateReader.getLanguageById2(NEEDS_TRIAL_TEXT, shilianNum)
          : TemplateReader.getLanguageById(Text.STAGE_BEFORE_FIRST);
    item.showRedPoint(!!won?.isClaimable || this.canWin(index));
    item.offAll(this);
    item.onClick(this, () => {
      this.selected = index;
      this.update();
    });
  }

  private showStage(): void {
    const { view, stage, selected } = this;
    const won = InstanceWJSLLogic.m_GQData?.[selected];
    ComFunConfig.createHeroSpineAni(view.getChild('lod_hero'), null, stage.hero);
    view.setPage('c_state', won?.stars === MOST_STARS);
    const claim = view.getChild('btn_receive');
    claim.enabled = !!won?.isClaimable;
    claim.showRedPoint(!!won?.isClaimable);
    claim.title = TemplateReader.getLanguageById(won && !won.isClaimable ? Text.CLAIMED : Text.CLAIM);
    const battle = view.getChild('btn_battle');
    battle.enabled = !!won || selected < InstanceWJSLLogic.getMaxPassLevel();
    battle.showRedPoint(this.canWin(selected));
    fillRewards(view.getChild('list_dropFirst'), stage.rewardFirst);
    fillRewards(view.getChild('list_drop'), stage.reward);
    const power = view.getChild('text_power');
    power.text = ComFunConfig.frameValue2(stage.power);
    power.color =
      CharData.getTotalPower() >= stage.power
        ? GameDataConfig.RGB_C_ZiSeManZuLvColor
        : GameDataConfig.RGB_C_JINGSHIHONGColor;
    view.getChild('title_arena').text = TemplateReader.getLanguageById2(
      ATTEMPTS_TEXT,
      VipData.getSurplusValue(BATTLE_TYPE),
    );
  }

  private getBuyCountPage(): void {
    buyAttempts(BATTLE_TYPE);
  }

  /** Whether an attempt is left. If not, shows how to get more. */
  private checkAttempts(): boolean {
    if (VipData.getSurplusValue(BATTLE_TYPE) > 0) return true;
    const column = VipData.TYPE_SHILIANELITE;
    const allowed = VipData.getMaxBuyValue(BATTLE_TYPE);
    if (allowed > VipData.getBuyCount(BATTLE_TYPE)) this.getBuyCountPage();
    else if (VipData.getNextVipLv(column, allowed) === -1) prompt(NO_MORE_TEXT);
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById(Text.SEE_VIP),
        okHandler: Callback.of(null, () => openPanel(PanelManageIdx.RECHARGE_DLG)),
      });
    return false;
  }
}
