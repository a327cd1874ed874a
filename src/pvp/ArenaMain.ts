import { explain } from '../core/explain';
import { BattleType } from '../core/BattleType';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType as E } from '../core/GameEventType';
import { guideDone } from '../core/guide';
import { ManageBasis } from '../core/ManageBasis';
import { ceilSafe } from '../core/num';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { NO_ANSWER } from '../core/Requests';
import { ResConfig } from '../core/ResConfig';
import { Setting } from '../core/settings';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import type { PointerInfo } from '../engine/Input';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { heroCandidates } from '../hero/teams/heroCandidates';
import { HeroData } from '../hero/heroes/HeroData';
import { HeroTeamLogic } from '../hero/teams/HeroTeamLogic';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { showChallengeButton } from '../pve/challengeTasks/challengeButton';
import { VipData } from '../shop/VipData';
import { VipLogic } from '../shop/VipLogic';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { ComSlot } from '../ui/widgets/ComSlot';
import { ArenaData, ATTEMPTS_ALLOWED } from './ArenaData';
import { ArenaLogic, fightOrSweep } from './ArenaLogic';
import { isFight, LAST_PLACE } from './arenaRules';
import { HeroFigures } from './HeroFigures';
import type { ArenaMainData } from './panelData';
import type { RefreshUser } from './RefreshUser';
import { stageName, stagePicture } from './stages';
import { MessageBoxKind } from '../core/MessageBoxKind';

type Card = UiOf<'Arena/opponent'>;

const { COMBAT_TYPE_JJC: ATTACK, COMBAT_TYPE_JJCDEF: DEFENCE } = BattleType;
const { API } = Proto;
const FIGHT_REQUESTS = new Set<number>([
  API.ProtoCampaign_CampaignBatValidReq,
  API.ProtoCampaign_CampaignArenaSweepReq,
]);
const STAGES = [1, 2, 3, 4];
const CARDS = 5;
const PLACE_TEXT = 702199;
const BEST_PLACE_TEXT = 105125;
const PLACES_TO_GO_TEXT = 702180;
const BEST_REWARD_TEXT = 702181;
const REFRESH_TEXT = 702221;
const BUY_ATTEMPTS_TEXT = 702175;
const BUY_QUESTION_TEXT = 105116;
const NEEDS_LEVEL_AND_PLACE_TEXT = 702266;
const RISE_QUESTION_TEXT = 702271;
const NEEDS_LEVEL_TEXT = 702272;
const RISE_FIRST_TEXT = 702273;
const HELP_TEXT = 9900022;
const CARD_COLOUR_SETTING = 701049;
/**
 * `playerUid` of opponents that the server generates. Their whole team is already in the list, so no request is needed.
 */
const GENERATED_OPPONENT_UID = 1;
/** Milliseconds for which the refresh button is disabled after a refresh, and after the start of a battle. */
const MS_AFTER_REFRESH = 1000;
const MS_AFTER_BATTLE = 3000;

/**
 * Main window of the arena: five opponents, the player's place and defence team, and buttons to reports, shops and
 * rankings.
 */
export class ArenaMain extends QF_Dialog<'Arena/ArenaMain'> {
  private selectStage = 1;
  private ownStage = 1;
  private defenceTeam: number[] = [];
  private templeuserData: RefreshUser | null = null;
  private readonly figures = new HeroFigures(0.62);

  constructor() {
    super('Arena/ArenaMain');
    const { view } = this;
    view.getChild('lst_team').setRenderer(this, this.drawCard);
    view.getChild('lst_defence').setRenderer(this, this.drawDefender);
    for (const stage of STAGES) {
      const button = this.gradeButton(stage);
      button.icon = stagePicture(stage);
      button.onClick(this, this.refreshArenaList, [stage]);
    }
    view.getChild('btn_paihang').onClick(this, () => ArenaLogic.sendArenaRank(ArenaData.stage));
    view.getChild('btn_rewards').onClick(this, () => openPanel(P.ARENA_SHOP, { tab: 1, param: '2' }));
    view.getChild('btn_mall').onClick(this, () => openPanel(P.ARENA_SHOP, { tab: 0, param: '0' }));
    view.getChild('btn_report').onClick(this, () => ArenaLogic.sendReport());
    view.getChild('btn_top_report').onClick(this, () => ArenaLogic.sendCampaignDFReport(true));
    view.getChild('btn_fresh').title = TemplateReader.getLanguageById(REFRESH_TEXT);
    view.getChild('btn_fresh').onClick(this, this.requestOpponents);
    view.getChild('btn_adjust').onClick(this, this.setDefence);
    view
      .getChild('com_playtimes')
      .getChild('btn_add2')
      .onClick(this, () => this.buyAttempts());
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  override onDisplay(record: ArenaMainData): boolean {
    if (!record.issend && !record.isBack()) {
      ArenaLogic.sendArenaInfo(true, 1);
      return false;
    }
    super.onDisplay(record);
    ArenaLogic.sendCampaignDFReport();
    const listen = (types: E[], method: () => void) => types.forEach((type) => GameEventManager.on(type, this, method));
    listen([E.ARENA_BATTLE_REFRESH], this.showCards);
    listen([E.ARENA_RANK_REFRESH, E.SHOP_UPDATE], this.showPlace);
    listen([E.INSTANCE_SURPLUS_COUNT_UPDATE], this.showCounts);
    listen([E.SKELETON_TEMPLET_COMPLETE], () => this.figures.showLoaded());
    listen([E.PANEL_HIDE_SUCCESS], this.showPeakDot);
    listen([E.PANEL_HIDE_SUCCESS], () => timer.callLater(this, this.reloadIfOutdated));
    GameEventManager.on(E.ARENA_BATTLE, this, (opponent) => this.challenge(opponent as RefreshUser));
    GameEventManager.onMsg(API.ProtoCampaign_CampaignArenaInfoReq, this, this.showAll, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignArenaRankingsReq, this, this.showLadder, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignPeakWarReportReq, this, this.showPeakDot, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignArenaDefeatReq, this, this.reloadIfOutdated, []);
    GameEventManager.on(E.REQUEST_FAILED, this, this.onRequestFailed);
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.HOME_ARENA);
    this.selectStage = this.ownStage;
    this.showAll();
    timer.callLater(this, this.reloadIfOutdated);
    guideDone();
    return true;
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    const { lastRank, risePlace, stage } = ArenaData;
    if (lastRank > risePlace && ArenaData.mayRiseTo(stage + 1)) this.offerRise();
  }

  override onHide(): void {
    super.onHide();
    this.figures.clear();
    timer.clearAll(this);
    this.view.getChild('btn_fresh').enabled = true;
  }

  protected override belongingsChanged(): void {
    this.showDefence();
    this.showPlace();
    this.view.getChild('lst_team').numItems = CARDS;
  }

  private gradeButton(stage: number) {
    return this.view.getChild(`btn_grade${stage}` as 'btn_grade1');
  }

  /** Keeps the arena stage (league) that the player has selected, until he is promoted. */
  private showAll(): void {
    const { stage } = ArenaData;
    if (this.selectStage === this.ownStage || stage !== this.ownStage) this.selectStage = stage;
    this.ownStage = stage;
    this.showDefence();
    this.showCards();
    this.showCounts();
    this.refreshBtnGrade(this.selectStage);
    this.showPeakDot();
  }

  /**
   * After a lost defence the place and the opponents have changed. A hidden window waits, so that the opponent does not
   * change while the player chooses heroes against him.
   */
  private reloadIfOutdated(): void {
    if (this.visible && ArenaData.isOutdated) ArenaLogic.sendArenaInfo(false);
  }

  /**
   * If the server refuses a battle or a sweep (victory without a battle), the opponent's place has changed: reload the
   * opponents.
   */
  private onRequestFailed(code: number, errno: number): void {
    if (FIGHT_REQUESTS.has(code) && errno !== NO_ANSWER) ArenaLogic.sendArenaInfo(false);
  }

  private showCards(): void {
    const list = this.view.getChild('lst_team');
    list.visible = true;
    list.numItems = CARDS;
  }

  private showLadder(): void {
    if (!ManageBasis.PanelManage.IsPanelShow(P.ARENA_RANK)) this.showCards();
  }

  private showCounts(): void {
    this.showPlace();
    const place = this.view.getChild('com_playtimes');
    const attemptsLeft = VipData.getSurplusValue(ATTACK);
    place.getChild('title_arena').text = TemplateReader.getLanguageById2(
      Text.ATTEMPTS_OF,
      attemptsLeft,
      VipData.getFreeValue(ATTACK),
    );
    place.getChild('btn_add2').visible = !attemptsLeft;
  }

  private showPeakDot(): void {
    this.view.getChild('btn_top_report').showRedPoint(ArenaData.DFReportRedPoint >= 0);
  }

  private showPlace(): void {
    const { view } = this;
    const { Rank, BestRank, RankChange, stage } = ArenaData;
    view.getChild('text_paiming').text = TemplateReader.getLanguageById(PLACE_TEXT);
    view.getChild('text_paiming4').text = ArenaData.transRank(Rank);
    view.getChild('text_paiming2').text = TemplateReader.getLanguageById(BEST_PLACE_TEXT);
    view.getChild('text_paiming3').text = ArenaData.transRank(BestRank);
    view.setPage('c1', BestRank > 1);
    const reward = view.getChild('lbl_reward');
    reward.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    reward.title = String(ceilSafe(ArenaData.getReward(1)));
    view.getChild('lod_grade').url = stagePicture(stage);
    view.setPage('c_rank', ArenaData.isUnranked);
    const distance = ArenaData.getOwnDisRank();
    view.getChild('text_target').text = distance
      ? TemplateReader.getLanguageById2(PLACES_TO_GO_TEXT, distance)
      : TemplateReader.getLanguageById(BEST_REWARD_TEXT);
    view.getChild('lod_result').visible = RankChange !== 0;
    view.getChild('lod_result').url = ResConfig.getArrowbyState(RankChange);
    view.getChild('btn_rewards').showRedPoint(ArenaLogic.getCanBuy());
  }

  // Defence team

  private showDefence(): void {
    this.defenceTeam = HeroTeamLogic.getHeroTeam(DEFENCE).filter(Boolean);
    this.view.getChild('lst_defence').numItems = CARDS;
    const ownPower = ArenaData.getPowrByHeroArray(this.defenceTeam);
    this.view.getChild('text_power').text = ownPower
      ? ComFunConfig.frameValue2(ownPower + HeroData.getOtherPower())
      : '0';
  }

  private drawDefender(index: number, cell: UiOf<'Arena/defender'>): void {
    const slot = cell.getChild('slot');
    const hero = HeroData.getHeroById(this.defenceTeam[index] ?? 0);
    slot.setPage('is_show', hero ? 0 : 1);
    if (hero)
      ComSlot.createEx(slot, {
        type: ComSlot.HERO,
        itemID: hero.id,
        itemValue: hero.lv,
        star: hero.star,
        potential: hero.potential,
      });
    else ComSlot.clear(slot);
    cell.offClick(this, this.setDefence).onClick(this, this.setDefence);
  }

  private setDefence(): void {
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: DEFENCE,
      nCombatBtnLangId: Text.CONFIRM_CHOICE,
      aryHero: heroCandidates(),
      hCallback: Callback.of(this, this.showDefence, [], false),
    });
  }

  // Panels of the five opponents

  private drawCard(index: number, card: Card): void {
    const isOwnStage = this.selectStage === ArenaData.stage;
    const ranked = isOwnStage ? null : ArenaData.getRankData(index + 1, this.selectStage);
    const user: RefreshUser = ranked
      ? { ...ranked, playerUid: ranked.id, first: Number(ranked.headFrame.split(':')[0]) }
      : ArenaData.inst.getRefreshList(index);
    card.visible = !ranked || ranked.id > 0;
    card.name = `opponent_${index}`;
    card.setPage('c_grade', isOwnStage && user.playerUid ? 0 : 1);
    card.getChild('text_paiming').text = user.playerUid
      ? TemplateReader.getLanguageById2(Text.PLAIN_VALUE, ArenaData.transRank(user.ranking))
      : '';
    card.getChild('text_power').text = ComFunConfig.frameValue2(user.power);
    card.getChild('text_name').text = user.name;
    this.figures.show(card.getChild('gra_hero'), user.first);
    this.showGain(card, user);
    card.getChild('btn_challenge').title = fightOrSweep(user.ranking);
    card.setPage('c_color', colourOf(user.ranking));
    card.setPage('c_battle', user.power > CharData.getTotalPower());
    card.getChild('btn_check').visible = user.playerUid > 0;
    for (const name of ['btn_challenge', 'btn_check', 'click_area'] as const) card.getChild(name).offAll(this);
    if (!user.playerUid) return;
    card.getChild('btn_challenge').onClick(this, (info?: PointerInfo) => {
      info?.stop();
      this.challenge(user);
    });
    for (const name of ['btn_check', 'click_area'] as const)
      card.getChild(name).onClick(this, (info?: PointerInfo) => {
        info?.stop();
        if (user.playerUid === GENERATED_OPPONENT_UID) ArenaLogic.showTeam(user, this.selectStage);
        else ArenaLogic.SendSinglePlayer(user.playerUid, this.selectStage);
      });
  }

  /** Shows what a victory pays: gold for a new best place, or the standard reward against an unranked opponent. */
  private showGain(card: Card, { ranking }: RefreshUser): void {
    const label = card.getChild('reward').getChild('lbl_diamond');
    const [, item = '', count = ''] = TemplateReader.getGameConfig(Setting.ARENA_SPOILS).split(',')[0].split(':');
    const isRanked = ranking <= LAST_PLACE;
    card.setPage('c_state', isRanked && ranking >= ArenaData.BestRank);
    label.icon = ResConfig.getUItemIconUrl(isRanked ? GameDataConfig.RESOURCE_ID_GOLD : item);
    label.title = isRanked ? String(ceilSafe(ArenaData.getReward(ranking))) : count;
  }

  private requestOpponents(): void {
    const button = this.view.getChild('btn_fresh');
    button.enabled = false;
    this.view.getChild('lst_team').visible = false;
    ArenaLogic.sendFreshList();
    timer.once(MS_AFTER_REFRESH, this, () => {
      button.enabled = true;
      this.showCards();
    });
  }

  // Stages (leagues) of the arena

  private refreshBtnGrade(selected: number): void {
    const { stage: ownStage } = ArenaData;
    for (const stage of STAGES) {
      const button = this.gradeButton(stage);
      button.setPage('c_lock', stage > ownStage && !ArenaData.mayRiseTo(stage));
      if (selected <= ownStage) button.setPage('c_select', stage === selected);
      if (stage <= ownStage) continue;
      const level = ArenaData.riseLevel(stage);
      button.getChild('text_lv').text =
        level > CharData.lv
          ? TemplateReader.getLanguageById2(NEEDS_LEVEL_TEXT, level)
          : TemplateReader.getLanguageById2(RISE_FIRST_TEXT, stageName(stage - 1));
    }
    if (selected <= ownStage) this.selectStage = selected;
    this.view.setPage('c_state', this.selectStage < ownStage ? 0 : 1);
  }

  private refreshArenaList(stage: number): void {
    this.refreshBtnGrade(stage);
    if (ArenaData.mayRiseTo(stage)) this.offerRise();
    else if (stage <= ArenaData.stage) ArenaLogic.sendArenaRank(stage, false);
    else prompt(NEEDS_LEVEL_AND_PLACE_TEXT, ArenaData.riseLevel(stage), ArenaData.risePlace);
  }

  private offerRise(): void {
    openPanel(P.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById2(RISE_QUESTION_TEXT, stageName(ArenaData.stage + 1)),
      okHandler: Callback.of(null, ArenaLogic.sendUpgradeStage),
    });
  }

  // Battles

  private challenge(user: RefreshUser): void {
    guideDone();
    if (!VipData.getSurplusValue(ATTACK)) {
      this.buyAttempts(user);
      return;
    }
    ManageBasis.PanelManage.hidePanel(P.COMMON_TEAM_VIEW);
    if (!isFight(user.ranking, ArenaData.Rank)) {
      ArenaLogic.SendCampaignArenaSweep(user.ranking);
      return;
    }
    this.templeuserData = user;
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: ATTACK,
      aryHero: heroCandidates(),
      nEnemyPower: user.power,
      hCallback: Callback.of(this, this.startBattle, [], false),
    });
  }

  private startBattle(): void {
    const user = this.templeuserData;
    if (!user) return;
    ManageBasis.classes.CampaginLogic.reqBattleInfo(ATTACK, user.ranking, String(user.playerUid));
    ArenaData.lastRank = ArenaData.BestRank;
    const button = this.view.getChild('btn_fresh');
    button.enabled = false;
    timer.once(MS_AFTER_BATTLE, this, () => (button.enabled = true));
  }

  /** Offers to buy attempts. With an opponent, the battle against him starts after the purchase. */
  private buyAttempts(user: RefreshUser | null = null): void {
    const bought = VipData.getBuyCount(ATTACK);
    const purchasesLeft = VipData.getVipAnyTimes(ATTEMPTS_ALLOWED) - bought;
    if (purchasesLeft <= 0) {
      prompt(ArenaData.getNowTimeHigh() ? Text.NO_PURCHASE_LEFT : Text.MORE_WITH_VIP);
      return;
    }
    const price = TemplateReader.getPurchaseCost(ATTACK, bought);
    const buy = () => {
      if (CharData.isShortOfGold(price)) return;
      VipLogic.sendCampaignTogetherBuyPurchase(ATTACK, user && Callback.of(this, () => this.challenge(user)));
    };
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      title: TemplateReader.getLanguageById(BUY_ATTEMPTS_TEXT),
      about: () => VipData.getBuyCount(ATTACK),
      content: TemplateReader.getLanguageById2(BUY_QUESTION_TEXT, price, purchasesLeft),
      okHandler: Callback.of(null, buy),
    });
  }
}

/**
 * Colour of an opponent's panel (page of `c_color`): 0 for place 1, then one colour for each range of places in
 * `CARD_COLOUR_SETTING`.
 */
function colourOf(place: number): number {
  const bounds = TemplateReader.getGameConfig(CARD_COLOUR_SETTING).split(',').map(Number);
  if (place === 1) return 0;
  const band = bounds.findIndex((bound, i) => bound < place && place <= (bounds[i + 1] ?? 0));
  return band < 0 ? bounds.length - 1 : band;
}
