import { explain } from '../../core/explain';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { PointerInfo } from '../../engine/Input';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { showChallengeButton } from '../challengeTasks/challengeButton';
import { setHuntTeams, enterRuins } from './enterRuins';
import { showPower, showRevivals } from './huntCounts';
import { InstanceXBLogic } from './InstanceXBLogic';
import { turnPage } from '../turnPage';

const SWEEP_COSTS_TEXT = 915005;
const RUINS_PER_PAGE = 4;
const MAX_ONE_DIGIT = 9;

type Ruins = RowOf<typeof TemplateReader.FB_DRUM>;

/** Pages of `c_status` for ruins. Those that the player explores now or next show their first rewards. */
enum RuinsPage {
  /** The player's level unlocks these ruins, but he has to explore others before. */
  LATER,
  /** The first ruins that his level does not unlock. They say which level he needs. */
  FIRST_LOCKED,
  CURRENT,
  FURTHER_LOCKED,
  CLEARED,
  NEXT,
  /** The current or next ruins, if they are the first locked ones. */
  NEXT_LOCKED,
}

/**
 * List of the ruins in the treasure hunt. The player explores them in order, with three teams of heroes. A tap on the
 * current ruins opens their map (`enterRuins`). Explored ruins can be swept: they give rewards without a run, and cost
 * points of power, which return over time.
 */
export class InstanceXB extends QF_Dialog<'FuBen/com_xunbaolist'> {
  private m_aryFBTem: Ruins[] = [];
  /** Id of the first ruins that the player's level does not unlock; above the last id if all are unlocked. */
  private m_CurLvFBId = 0;

  constructor() {
    super('FuBen/com_xunbaolist');
    this.no_notch = true;
    const { view } = this;
    const list = view.getChild('lst_fuben');
    list.setVirtual();
    list.setRenderer(this, this.drawRuins);
    view.getChild('btn_add_l').onClick(this, () => turnPage(list, -RUINS_PER_PAGE));
    view.getChild('btn_add_r').onClick(this, () => turnPage(list, RUINS_PER_PAGE));
    view.getChild('btn_hero').onClick(this, setHuntTeams);
    view
      .getChild('btn_shop')
      .onClick(this, () => openPanel(PanelManageIdx.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_XB }));
    view.getChild('btn_jump').onClick(this, () => {
      openPanel(PanelManageIdx.BAG_DLG, { idx: 1 });
      this.closeInterfaceAndRestore();
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.INSTANCE_LIST);
    });
  }

  /** Shows the ruins that the player explores now, and requests his progress, his teams and the map of his run. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const { hunt } = this;
    this.m_aryFBTem = TemplateReader.getTemplateArray(TemplateReader.FB_DRUM);
    hunt.sendGetInfo();
    InstanceXBLogic.sendGetTeamInfo();
    this.update();
    timer.callLater(this, this.showCurrent);
    // A new map would already include a step that the player has not seen yet, so that it could not be shown any more.
    const hasUnseenStep = !!hunt.m_nextData;
    if (hunt.m_data?.isInFb && !hasUnseenStep) InstanceXBLogic.sendGetFBInfo();

    GameEventManager.on(GameEventType.INSTANCE_XB_UPDATE, this, this.update);
    showPower(this);
    showRevivals(this);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.INSTANCE_XB);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Scrolls to the ruins that the player explores now, with the ruins before them at the left edge. */
  private showCurrent(): void {
    const { m_data } = this.hunt;
    if (!m_data) return;
    const indexBeforeCurrent = Math.max(0, m_data.curPass - 2);
    this.view.getChild('lst_fuben').scrollToView(indexBeforeCurrent, false, true);
  }

  /** Redraws the list. Ruins that the player has once entered stay unlocked. */
  private update(): void {
    const { m_data } = this.hunt;
    if (!m_data) return;
    const { curMaxPass: highestEntered } = m_data;
    const firstLocked = this.m_aryFBTem.find(({ id, lv }) => lv > CharData.lv && id > highestEntered);
    this.m_CurLvFBId = firstLocked?.id ?? this.m_aryFBTem.length + 1;
    this.view.getChild('lst_fuben').numItems = this.m_aryFBTem.length;
    this.view.getChild('btn_jump').showRedPoint(CharData.DrumSpectrumRed());
  }

  /** Whether these are the ruins that the player explores now, or those after them. */
  private isCurrentOrNext(id: number): boolean {
    const { curPass: current } = this.hunt.m_data!;
    return id === current || id === current + 1;
  }

  private pageOf(id: number): RuinsPage {
    const { curPass: current } = this.hunt.m_data!;
    const firstLocked = this.m_CurLvFBId;
    if (id > firstLocked) return RuinsPage.FURTHER_LOCKED;
    if (id === firstLocked) return this.isCurrentOrNext(id) ? RuinsPage.NEXT_LOCKED : RuinsPage.FIRST_LOCKED;
    if (id < current) return RuinsPage.CLEARED;
    if (id === current) return RuinsPage.CURRENT;
    return this.isCurrentOrNext(id) ? RuinsPage.NEXT : RuinsPage.LATER;
  }

  /** Draws ruins with their rewards and the player's progress. A tap enters them; explored ones have a sweep button. */
  private drawRuins(index: number, item: UiOf<'FuBen/com_xunbaolist.lst_fuben_item'>): void {
    const ruins = this.m_aryFBTem[index];
    const { id, name, firstRewards, rewards, lv: neededLevel, swapsteps: powerPerSweep } = ruins;
    item.name = `stage_${id}`;
    item.setPage('c_size', id > MAX_ONE_DIGIT);
    item.setPage('c_status', this.pageOf(id));
    item.getChild('lod_place').url = ResConfig.getInstanceBg(`ruins_${id}`);
    item.getChild('text_stage').text = String(id);
    item.getChild('text_name').text = name;
    // Ruins that the player explores soon show the rewards for that. Others show the rewards of a sweep.
    fillRewards(item.getChild('lst_rewards'), this.isCurrentOrNext(id) ? firstRewards : rewards);
    item.getChild('text_none').text = TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, neededLevel);
    item.getChild('text_tips').text = TemplateReader.getLanguageById2(SWEEP_COSTS_TEXT, powerPerSweep);
    // Visible only for the current ruins: how many of their points the player has explored.
    const bar = item.getChild('bar_hp');
    bar.max = ruins.evtcount;
    bar.value = this.hunt.m_data!.nowVal;

    item.offAll(this);
    item.onClick(this, () => {
      const isUnlockedByLevel = id < this.m_CurLvFBId;
      if (isUnlockedByLevel) enterRuins(id);
    });
    const sweepButton = item.getChild('btn_fight');
    sweepButton.offAll(this);
    sweepButton.onClick(this, (info: PointerInfo) => {
      // The button is inside the ruins' card, which must not react as well.
      info.stop();
      this.onClickSaodang(ruins);
    });
  }

  override onClickHelp(): void {
    explain(Text.HUNT_HELP, this.m_btnHelp);
  }

  /** Sweeps explored ruins. If the player has too little power, offers to buy some. */
  private onClickSaodang({ id, swapsteps: neededPower }: Ruins): void {
    const power = this.hunt.m_data?.curPower ?? 0;
    if (neededPower > power) this.hunt.onClickAdd();
    else InstanceXBLogic.sendSweepAway(id);
  }

  private get hunt() {
    return InstanceXBLogic.inst;
  }
}
