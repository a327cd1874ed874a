import { explain } from '../core/explain';
import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { MessageBoxID } from '../core/MessageBoxID';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { Setting } from '../core/settings';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { CommonBattleTeamData } from '../hero/teams/CommonBattleTeamData';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { VipData } from '../shop/VipData';
import { VipLogic } from '../shop/VipLogic';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { GodOfWarData, MissionState } from './GodOfWarData';
import { GodOfWarLogic } from './GodOfWarLogic';
import { GodOfWarRank } from './GodOfWarRank';
import { showGrade } from './gradePictures';

const { API } = Proto;
const { COMBAT_TYPE_GODOFWAR: BATTLE } = BattleType;
const HELP_TEXT = 9900157;
const ENDS_IN_TEXT = 912088;
const FIGHT_ON_TEXT = 106154;
const BUY_QUESTION_TEXT = 1106015;
const NONE_LEFT_TEXT = 1106016;
const PURCHASES = 31;
const SUMMARY = 2;

/** Main window of the God of War contest: score, grade, ranking, and the button that finds an opponent. */
export class GodofWar extends QF_Dialog<'Arena/GodRank'> {
  private readonly ranking: GodOfWarRank;
  private isFresh = false;

  constructor() {
    super('Arena/GodRank');
    const { view } = this;
    this.ranking = new GodOfWarRank(view.getChild('com_rank'));
    view.getChild('btn_pair').onClick(this, () => this.fight(false));
    view.getChild('btn_add').onClick(this, this.buyAttempts);
    view.getChild('btn_arrangment').onClick(this, () => this.setTeams(GodOfWarData.inst.MapHero));
    view.getChild('btn_rewards').onClick(this, () => openPanel(P.GODOFWAR_REWARDS));
    view.getChild('btn_report').onClick(this, () => GodOfWarLogic.sendClashGetClashReportInfoReq());
    view.getChild('btn_shop').onClick(this, () => openPanel(P.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_GODOFWAR }));
    view.getChild('lod_icon').onClick(this, () => openPanel(P.GODOFWAR_GRADESPREVIEW));
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.isFresh = true;
    GameEventManager.onMsg(API.ProtoClash_ClashGetBaseInfoReq, this, this.answered, []);
    GameEventManager.onMsg(API.ProtoClash_ClashGetRewardReq, this, this.showCalls, []);
    GameEventManager.onMsg(API.ProtoClash_ClashMatchPlayerReq, this, this.matched, []);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.tick);
    GameEventManager.on(GameEventType.GUIDE_OVER, this, this.showCalls);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.showAttempts);
    this.letSetUp();
    if (GodOfWarData.inst.datainit) this.update();
    GodOfWarLogic.sendGetGodOfWarInfo();
    return true;
  }

  override onHide(): void {
    super.onHide();
    GodOfWarLogic.sendClashLeaveInterfaceReq();
  }

  /** Enables the team and match buttons once the server has sent the player's teams. */
  private letSetUp(): void {
    for (const name of ['btn_arrangment', 'btn_pair'] as const)
      this.view.getChild(name).touchable = GodOfWarData.inst.datainit;
  }

  private answered(): void {
    const { selfScore, integralChange } = GodOfWarData.inst;
    this.update();
    if (this.isFresh && selfScore !== integralChange)
      openPanel(P.GODOFWAR_SETTLEMENT, {
        style: SUMMARY,
        scoreOld: integralChange,
        changeValue: selfScore - integralChange,
      });
    this.isFresh = false;
  }

  private update(): void {
    const { view } = this;
    const { season, selfScore } = GodOfWarData.inst;
    this.letSetUp();
    this.ranking.onDisplay();
    view.setPage('c_style', season < 10 ? 0 : 1);
    view.getChild('text_season').text = String(season);
    view.getChild('text_integral').text = TemplateReader.getLanguageById2(Text.GRADE_POINTS, selfScore);
    showGrade(view);
    this.tick();
    this.showCalls();
    this.showAttempts();
  }

  private tick(): void {
    const time = this.view.getChild('text_time');
    const { endTime } = GodOfWarData.inst;
    time.visible = endTime !== undefined && GodOfWarData.isStart();
    if (time.visible)
      time.text = TemplateReader.getLanguageById2(
        ENDS_IN_TEXT,
        ComFunConfig.frameTime(Math.ceil(endTime! - CharData.time)),
      );
  }

  private showAttempts(): void {
    this.view.getChild('text_times').text = TemplateReader.getLanguageById2(
      Text.COUNT_OF_MOST,
      VipData.getSurplusValue(BATTLE),
      VipData.getFreeValue(BATTLE),
    );
  }

  /** Shows the red dot for rewards, and lights up the match button while daily missions are open. */
  private showCalls(): void {
    if (SysGameConfig.GUIDE_ONGOING) return;
    const { aryRedRewards, loginRedP, aryMission_Day, aryMission_Grades } = GodOfWarData.inst;
    const isRunning = GodOfWarData.isStart();
    const isNew =
      loginRedP &&
      isRunning &&
      [...aryMission_Day, ...aryMission_Grades].some(({ state }) => state !== MissionState.TAKEN);
    this.view.getChild('btn_rewards').showRedPoint(aryRedRewards.length > 0 || isNew);
    const calls = isRunning && aryMission_Day.some(({ state }) => state === MissionState.OPEN);
    this.view.getChild('btn_pair').setPage('c_ani', calls ? 1 : 0);
  }

  private setTeams(teams: Record<number, { heros: number[] }>): void {
    const mapHero = Object.fromEntries(Object.entries(teams).map(([i, { heros }]) => [i, { heros: [...heros] }]));
    openPanel(P.COMMON_BATTLE_TEAM, { mapHero, BatleType: BATTLE });
  }

  private fight(isSure: boolean): void {
    const { inst } = GodOfWarData;
    if (VipData.getSurplusValue(BATTLE) <= 0) {
      this.buyAttempts();
      return;
    }
    if (!isSure && inst.challengeTimes >= numberSetting(Setting.MANY_MATCHES)) {
      openPanel(P.COMMON_MESSAGEBOX, {
        state: 0,
        popupID: MessageBoxID.GODOFWAR_50_MATCH,
        content: TemplateReader.getLanguageById(FIGHT_ON_TEXT),
        okHandler: Callback.of(this, this.fight, [true]),
      });
      return;
    }
    CommonBattleTeamData.inst.tem_MapHero = Object.fromEntries(
      Object.entries(inst.MapHero).map(([i, { heros }]) => [i, { heros: [...heros] }]),
    );
    if (!GodOfWarData.isStart()) prompt(Text.SEASON_HAS_ENDED);
    else if (inst.checkTeamNum(false)) GodOfWarLogic.sendClashMatchPlayerReq();
    else this.setTeams({});
  }

  private matched(): void {
    openPanel(GodOfWarData.inst.enemyInfo?.showAnimation ? P.GODOFWAR_MATCHING : P.GODOFWAR_MATCHEND);
  }

  private buyAttempts(): void {
    const bought = VipData.getBuyCount(BATTLE);
    const left = VipData.getVipAnyTimes(PURCHASES) - bought;
    const ask = (content: string, ok: (() => void) | null) =>
      openPanel(P.COMMON_MESSAGEBOX, {
        state: 1,
        title: TemplateReader.getLanguageById(Text.NOTICE),
        about: () => VipData.getBuyCount(BATTLE),
        content,
        okHandler: ok && Callback.of(null, ok),
      });
    const say = (text: TextId) => TemplateReader.getLanguageById(text);
    if (left > 0) {
      const price = TemplateReader.getPurchaseCost(BATTLE, bought);
      const gained = TemplateReader.getTemplateById(TemplateReader.PURCHASE, BATTLE)?.time ?? 1;
      ask(TemplateReader.getLanguageById2(BUY_QUESTION_TEXT, price, gained, left), () => {
        if (!CharData.isShortOfGold(price)) VipLogic.sendCampaignTogetherBuyPurchase(BATTLE);
      });
    } else if (VipData.getNextVipLv('buyGod', VipData.getVipAnyTimes(PURCHASES)) >= 0)
      ask(say(Text.MORE_WITH_HIGHER_VIP), () => openPanel(P.RECHARGE_DLG));
    else ask(say(NONE_LEFT_TEXT), null);
  }
}
