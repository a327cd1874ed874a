import { explain } from '../../core/explain';
import { BattleType } from '../../core/BattleType';
import type { ComPublicData } from '../../core/ComPublicData';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { leftButtonAnswer } from '../../core/leftButtonAnswer';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { MAX_TEAM_HEROES } from '../../core/teamPlaces';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { PointerInfo } from '../../engine/Input';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { showChallengeButton } from '../challengeTasks/challengeButton';
import { showPower, showRevivals } from './huntCounts';
import { TEAMS } from './huntRules';
import { InstanceXBLogic } from './InstanceXBLogic';
import { turnPage } from '../turnPage';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const SWEEP_COSTS_TEXT = 915005;
const STAGE_BEFORE_FIRST_TEXT = 915001;
const FEW_TEAMS_TEXT = 915009;
const SET_TEAMS_TEXT = 915011;
const STAGES_PER_PAGE = 4;
const MAX_ONE_DIGIT = 9;

type Stage = RowOf<typeof TemplateReader.FB_DRUM>;

enum StagePage {
  LATER,
  LOCKED,
  CURRENT,
  BEYOND,
  CLEARED,
  NEXT,
  NEXT_LOCKED,
}

/** List of the ruins. The player explores them in order; explored ones can be swept (give rewards without a run). */
export class InstanceXB extends QF_Dialog<'FuBen/com_xunbaolist'> {
  private m_aryFBTem: Stage[] = [];
  /** Id of the first ruins that the player's level does not unlock yet. */
  private m_CurLvFBId = 0;

  constructor() {
    super('FuBen/com_xunbaolist');
    this.no_notch = true;
    const { view } = this;
    const list = view.getChild('lst_fuben');
    list.setVirtual();
    list.setRenderer(this, this.drawStage);
    view.getChild('btn_add_l').onClick(this, () => turnPage(list, -STAGES_PER_PAGE));
    view.getChild('btn_add_r').onClick(this, () => turnPage(list, STAGES_PER_PAGE));
    view.getChild('btn_hero').onClick(this, this.setTeams);
    view
      .getChild('btn_shop')
      .onClick(this, () => openPanel(PanelManageIdx.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_XB }));
    view.getChild('btn_jump').onClick(this, () => {
      openPanel(PanelManageIdx.BAG_DLG, { idx: 1 });
      this.closeInterfaceAndRestore();
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.INSTANCE_LIST);
    });
  }

  override onClickHelp(): void {
    explain(Text.HUNT_HELP, this.m_btnHelp);
  }

  private get hunt() {
    return InstanceXBLogic.inst;
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.m_aryFBTem = TemplateReader.getTemplateArray(TemplateReader.FB_DRUM);
    this.hunt.sendGetInfo();
    InstanceXBLogic.sendGetTeamInfo();
    this.update();
    timer.callLater(this, this.showCurrent);
    if (this.hunt.m_data?.isInFb && !this.hunt.m_nextData) InstanceXBLogic.sendGetFBInfo();
    GameEventManager.on(GameEventType.INSTANCE_XB_UPDATE, this, this.update);
    showPower(this);
    showRevivals(this);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.INSTANCE_XB);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  private showCurrent(): void {
    const { m_data } = this.hunt;
    if (m_data) this.view.getChild('lst_fuben').scrollToView(Math.max(0, m_data.curPass - 2), false, true);
  }

  private update(): void {
    const { m_data } = this.hunt;
    if (!m_data) return;
    const locked = this.m_aryFBTem.find(({ id, lv }) => lv > CharData.lv && id > m_data.curMaxPass);
    this.m_CurLvFBId = locked?.id ?? this.m_aryFBTem.length + 1;
    this.view.getChild('lst_fuben').numItems = this.m_aryFBTem.length;
    this.view.getChild('btn_jump').showRedPoint(CharData.DrumSpectrumRed());
  }

  private pageOf(stage: number): StagePage {
    const current = this.hunt.m_data!.curPass;
    const isNear = stage === current || stage === current + 1;
    if (stage === this.m_CurLvFBId) return isNear ? StagePage.NEXT_LOCKED : StagePage.LOCKED;
    if (stage > this.m_CurLvFBId) return StagePage.BEYOND;
    if (stage === current) return StagePage.CURRENT;
    if (stage < current) return StagePage.CLEARED;
    return stage === current + 1 ? StagePage.NEXT : StagePage.LATER;
  }

  private drawStage(index: number, item: UiOf<'FuBen/com_xunbaolist.lst_fuben_item'>): void {
    const stage = this.m_aryFBTem[index];
    const { curPass, nowVal } = this.hunt.m_data!;
    const look = this.pageOf(stage.id);
    item.name = `stage_${stage.id}`;
    item.setPage('c_size', stage.id > MAX_ONE_DIGIT);
    item.setPage('c_status', look);
    item.getChild('lod_place').url = ResConfig.getInstanceBg(`ruins_${stage.id}`);
    item.getChild('text_stage').text = String(stage.id);
    item.getChild('text_name').text = stage.name;
    const isNear = stage.id === curPass || stage.id === curPass + 1;
    fillRewards(item.getChild('lst_rewards'), isNear ? stage.firstRewards : stage.rewards);
    item.getChild('text_none').text = TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, stage.lv);
    item.getChild('text_tips').text = TemplateReader.getLanguageById2(SWEEP_COSTS_TEXT, stage.swapsteps);
    const bar = item.getChild('bar_hp');
    bar.max = stage.evtcount;
    bar.value = nowVal;
    item.offAll(this);
    item.onClick(this, this.enter, [stage]);
    const sweep = item.getChild('btn_fight');
    sweep.offAll(this);
    sweep.onClick(this, (info: PointerInfo) => {
      info.stop();
      this.onClickSaodang(stage);
    });
  }

  private enter({ id }: Stage): void {
    const { hunt } = this;
    if (!hunt.m_data || id >= this.m_CurLvFBId) return;
    const { curPass } = hunt.m_data;
    if (id > curPass) prompt(STAGE_BEFORE_FIRST_TEXT);
    if (id !== curPass) return;
    const heroes = hunt.getTeamNum();
    if (hunt.checkIsInFb() || heroes === TEAMS * MAX_TEAM_HEROES) openMap();
    else if (!heroes) this.setTeams();
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById2(FEW_TEAMS_TEXT, Math.floor(heroes / MAX_TEAM_HEROES)),
        rightBtn: TemplateReader.getLanguageById(SET_TEAMS_TEXT),
        ...leftButtonAnswer(Text.GO_ON, Callback.of(null, openMap)),
        okHandler: Callback.of(this, this.setTeams),
      });
  }

  private setTeams(): void {
    openPanel(PanelManageIdx.COMMON_BATTLE_TEAM, {
      mapHero: structuredClone(this.hunt.MapHero),
      BatleType: BattleType.COMBAT_TYPE_XUNBAO,
    });
  }

  private onClickSaodang({ id, swapsteps }: Stage): void {
    if (swapsteps > (this.hunt.m_data?.curPower ?? 0)) this.hunt.onClickAdd();
    else InstanceXBLogic.sendSweepAway(id);
  }
}

const openMap = () => openPanel(PanelManageIdx.INSTANCE_XB_TEAM);
