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
import { MAX_TEAM_HEROES } from '../core/teamPlaces';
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
import { ArenaData, ATTEMPTS_ALLOWED, ArenaShopTab } from './ArenaData';
import { ArenaLogic } from './ArenaLogic';
import { isFight, LAST_PLACE } from './arenaRules';
import { HeroFigures } from './HeroFigures';
import { fightOrSweep, showOpponentsTeam } from './opponentTeam';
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
/** Pages of `c_state` on an opponent's card. */
enum GainPage {
  REWARD,
  NOTHING,
}

/** Number of opponents that the window shows. */
const OPPONENTS = 5;
/** Records of the two shops. `param` is the look of the shop's window. */
const COIN_SHOP = { tab: ArenaShopTab.COINS, param: '0' };
const RANK_SHOP = { tab: ArenaShopTab.RANKS, param: '2' };

/** Value of `opens` in the request for the arena's data: the reply opens this window. */
const OPENS_WINDOW = true;
/**
 * Value of `defeat` in the request for the arena's data: the player will now see the last change of his place, so the
 * server need not send it again.
 */
const SHOWS_PLACE_CHANGE = 1;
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
  private readonly figures = new HeroFigures(0.82);

  constructor() {
    super('Arena/ArenaMain');
    const { view } = this;
    view.getChild('lst_team').setRenderer(this, this.drawCard);
    // The first opponent has the best place: his card is the largest one.
    view.getChild('lst_team').itemProvider = (index) => `ui://Arena/${index ? 'opponent' : 'opponent_best'}`;
    view.getChild('lst_defence').setRenderer(this, this.drawDefender);
    for (const stage of STAGES) {
      const button = this.gradeButton(stage);
      button.icon = stagePicture(stage);
      button.onClick(this, this.refreshArenaList, [stage]);
    }
    view.getChild('btn_paihang').onClick(this, () => ArenaLogic.sendArenaRank(ArenaData.stage));
    view.getChild('btn_rewards').onClick(this, () => openPanel(P.ARENA_SHOP, RANK_SHOP));
    view.getChild('btn_mall').onClick(this, () => openPanel(P.ARENA_SHOP, COIN_SHOP));
    view.getChild('btn_report').onClick(this, () => ArenaLogic.sendReport());
    view.getChild('btn_top_report').onClick(this, () => ArenaLogic.sendCampaignDFReport(true));
    view.getChild('btn_fresh').title = TemplateReader.getLanguageById(REFRESH_TEXT);
    view.getChild('btn_fresh').onClick(this, this.requestOpponents);
    view.getChild('btn_adjust').onClick(this, this.setDefence);
    const buyButton = view.getChild('com_playtimes').getChild('btn_add2');
    buyButton.onClick(this, () => this.buyAttempts());
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  /** Opens only when the arena's latest data has arrived: requests it first, and the reply then opens the window. */
  override onDisplay(record: ArenaMainData): boolean {
    const { issend: isOpenedByReply } = record;
    if (!isOpenedByReply && !record.isBack()) {
      ArenaLogic.sendArenaInfo(OPENS_WINDOW, SHOWS_PLACE_CHANGE);
      return false;
    }
    super.onDisplay(record);
    // The reply decides whether the button for the best players' battles has a red dot.
    ArenaLogic.sendCampaignDFReport();
    this.listen();
    showChallengeButton(this, this.view.getChild('btn_challenge'), FunctionManageIdx.HOME_ARENA);
    // `showAll` then selects the stage in which the player is now.
    this.selectStage = this.ownStage;
    this.showAll();
    timer.callLater(this, this.reloadIfOutdated);
    guideDone();
    return true;
  }

  /** Keeps the window up to date until it closes. */
  private listen(): void {
    const redrawOn = (events: E[], redraw: () => void) =>
      events.forEach((event) => GameEventManager.on(event, this, redraw));
    redrawOn([E.ARENA_BATTLE_REFRESH], this.showCards);
    redrawOn([E.ARENA_RANK_REFRESH, E.SHOP_UPDATE], this.showPlace);
    redrawOn([E.INSTANCE_SURPLUS_COUNT_UPDATE], this.showCounts);
    redrawOn([E.SKELETON_TEMPLET_COMPLETE], () => this.figures.showLoaded());
    // The closed window may have been the one with the best players' battles, or the one that covered this window.
    redrawOn([E.PANEL_HIDE_SUCCESS], this.showPeakDot);
    redrawOn([E.PANEL_HIDE_SUCCESS], () => timer.callLater(this, this.reloadIfOutdated));
    // The player has pressed the fight button in the window with an opponent's team.
    GameEventManager.on(E.ARENA_BATTLE, this, (opponent) => this.challenge(opponent as RefreshUser));
    GameEventManager.onMsg(API.ProtoCampaign_CampaignArenaInfoReq, this, this.showAll, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignArenaRankingsReq, this, this.showLadder, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignPeakWarReportReq, this, this.showPeakDot, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignArenaDefeatReq, this, this.reloadIfOutdated, []);
    GameEventManager.on(E.REQUEST_FAILED, this, this.onRequestFailed);
  }

  /** Offers the next stage (league) if the last battle has made the player's place good enough for it. */
  override DisplaySuccess(): void {
    super.DisplaySuccess();
    const { lastRank: bestPlaceBeforeBattle, risePlace, stage } = ArenaData;
    const wasTooLow = bestPlaceBeforeBattle > risePlace;
    if (wasTooLow && ArenaData.mayRiseTo(stage + 1)) this.offerRise();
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
    this.view.getChild('lst_team').numItems = OPPONENTS;
  }

  private gradeButton(stage: number) {
    return this.view.getChild(`btn_grade${stage}` as 'btn_grade1');
  }

  /** Shows everything anew. The selected stage (league) stays selected until the player is promoted. */
  private showAll(): void {
    const { stage: currentStage } = ArenaData;
    const isPromoted = currentStage !== this.ownStage;
    if (isPromoted) this.selectStage = currentStage;
    this.ownStage = currentStage;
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
    list.numItems = OPPONENTS;
    this.view.setPage('c_vacant', !list.children.some(({ visible }) => visible));
  }

  /** Shows the best players of another stage (league). The window with the whole ranking uses the same reply. */
  private showLadder(): void {
    const isForRanking = ManageBasis.PanelManage.IsPanelShow(P.ARENA_RANK);
    if (!isForRanking) this.showCards();
  }

  /** Shows the player's place, and how many attempts he has left today. He can buy more when he has none. */
  private showCounts(): void {
    this.showPlace();
    const attempts = this.view.getChild('com_playtimes');
    const attemptsLeft = VipData.getSurplusValue(ATTACK);
    const freeAttempts = VipData.getFreeValue(ATTACK);
    attempts.getChild('title_arena').text = TemplateReader.getLanguageById2(
      Text.ATTEMPTS_OF,
      attemptsLeft,
      freeAttempts,
    );
    attempts.getChild('btn_add2').visible = !attemptsLeft;
  }

  private showPeakDot(): void {
    this.view.getChild('btn_top_report').showRedPoint(ArenaData.DFReportRedPoint >= 0);
  }

  /** Shows the player's place with its last change, his best place, and what better places would bring him. */
  private showPlace(): void {
    const { view } = this;
    const { Rank: place, BestRank: bestPlace, RankChange: placesGained, stage } = ArenaData;
    view.getChild('text_paiming').text = TemplateReader.getLanguageById(PLACE_TEXT);
    view.getChild('text_paiming4').text = ArenaData.transRank(place);
    view.getChild('text_paiming2').text = TemplateReader.getLanguageById(BEST_PLACE_TEXT);
    view.getChild('text_paiming3').text = ArenaData.transRank(bestPlace);
    view.getChild('lod_grade').url = stagePicture(stage);
    view.setPage('c_rank', ArenaData.isUnranked);
    view.getChild('lod_result').visible = placesGained !== 0;
    view.getChild('lod_result').url = ResConfig.getArrowbyState(placesGained);
    this.showGoals();
    view.getChild('btn_rewards').showRedPoint(ArenaLogic.getCanBuy());
  }

  /** Shows the gold for all places above the player's best one, and the distance to the next better daily reward. */
  private showGoals(): void {
    const { view } = this;
    // Page 1 shows the gold. A player who has once been first can earn none.
    const canEarnGold = ArenaData.BestRank > 1;
    view.setPage('c1', canEarnGold);
    const goldUpToFirstPlace = ceilSafe(ArenaData.getReward(1));
    const goldLabel = view.getChild('lbl_reward');
    goldLabel.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    goldLabel.title = String(goldUpToFirstPlace);
    const placesToNextReward = ArenaData.getOwnDisRank();
    view.getChild('text_target').text = placesToNextReward
      ? TemplateReader.getLanguageById2(PLACES_TO_GO_TEXT, placesToNextReward)
      : TemplateReader.getLanguageById(BEST_REWARD_TEXT);
  }

  // Defence team

  /** Shows the team that defends the player's place, and its power. */
  private showDefence(): void {
    this.defenceTeam = HeroTeamLogic.getHeroTeam(DEFENCE).filter(Boolean);
    this.view.getChild('lst_defence').numItems = MAX_TEAM_HEROES;
    const heroPower = ArenaData.getPowrByHeroArray(this.defenceTeam);
    this.view.getChild('text_power').text = heroPower
      ? ComFunConfig.frameValue2(heroPower + HeroData.getOtherPower())
      : '0';
  }

  /** Shows a hero of the defence team, or an empty place. A tap on either changes the team. */
  private drawDefender(index: number, cell: UiOf<'Arena/defender'>): void {
    const slot = cell.getChild('slot');
    const hero = HeroData.getHeroById(this.defenceTeam[index] ?? 0);
    slot.setPage('is_show', !hero);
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

  /** Opens the window where the player chooses the heroes of the defence team. */
  private setDefence(): void {
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: DEFENCE,
      nCombatBtnLangId: Text.CONFIRM_CHOICE,
      aryHero: heroCandidates(),
      hCallback: Callback.of(this, this.showDefence, [], false),
    });
  }

  // Panels of the five opponents

  /** Shows an opponent or, while another stage (league) is selected, one of its best players. */
  private drawCard(index: number, card: Card): void {
    const isOwnStage = this.selectStage === ArenaData.stage;
    const user = isOwnStage ? ArenaData.inst.getRefreshList(index) : this.bestPlayer(index + 1);
    const isVacant = !user.playerUid;
    const canBeFought = isOwnStage && !isVacant;
    const isStronger = user.power > CharData.getTotalPower();
    const placeText = TemplateReader.getLanguageById2(Text.PLAIN_VALUE, ArenaData.transRank(user.ranking));
    card.visible = !isVacant;
    card.name = `opponent_${index}`;
    card.setPage('c_grade', !canBeFought);
    card.setPage('c_color', colourOf(user.ranking));
    card.setPage('c_battle', isStronger);
    card.getChild('text_paiming').text = placeText;
    card.getChild('text_power').text = ComFunConfig.frameValue2(user.power);
    card.getChild('text_name').text = user.name;
    this.figures.show(card.getChild('gra_hero'), user.first);
    this.showGain(card, user);
    this.setCardButtons(card, user);
  }

  /** A player from the ranking of the selected stage (league). His `playerUid` is 0 if the place is vacant. */
  private bestPlayer(place: number): RefreshUser {
    const holder = ArenaData.getRankData(place, this.selectStage);
    const [portrait] = holder.headFrame.split(':');
    return { ...holder, playerUid: holder.id, first: Number(portrait) };
  }

  /** The button of a card fights the opponent. A tap anywhere else on the card shows his team. */
  private setCardButtons(card: Card, user: RefreshUser): void {
    const fightButton = card.getChild('btn_challenge');
    const teamButtons = [card.getChild('btn_check'), card.getChild('click_area')];
    fightButton.title = fightOrSweep(user.ranking);
    card.getChild('btn_check').visible = user.playerUid > 0;
    // Cards are reused: remove the actions for their previous opponent.
    for (const button of [fightButton, ...teamButtons]) button.offAll(this);
    if (!user.playerUid) return;
    // A tap must have only one of the two effects, so it does not reach other parts of the card.
    fightButton.onClick(this, (info?: PointerInfo) => {
      info?.stop();
      this.challenge(user);
    });
    for (const button of teamButtons)
      button.onClick(this, (info?: PointerInfo) => {
        info?.stop();
        this.showTeam(user);
      });
  }

  private showTeam(user: RefreshUser): void {
    if (user.playerUid === GENERATED_OPPONENT_UID) showOpponentsTeam(user, this.selectStage);
    else ArenaLogic.SendSinglePlayer(user.playerUid, this.selectStage);
  }

  /**
   * Shows what a victory over the holder of a place brings: gold for a place that the player reaches for the first
   * time. An opponent without a place brings the standard reward of all victories.
   */
  private showGain(card: Card, { ranking: place }: RefreshUser): void {
    const label = card.getChild('reward').getChild('lbl_diamond');
    const hasPlace = place <= LAST_PLACE;
    if (!hasPlace) {
      card.setPage('c_state', GainPage.REWARD);
      const { item, count } = standardReward();
      label.icon = ResConfig.getUItemIconUrl(item);
      label.title = count;
      return;
    }
    // Place 1 is the best one.
    const isNewRecord = place < ArenaData.BestRank;
    card.setPage('c_state', isNewRecord ? GainPage.REWARD : GainPage.NOTHING);
    label.icon = ResConfig.getUItemIconUrl(GameDataConfig.RESOURCE_ID_GOLD);
    label.title = String(ceilSafe(ArenaData.getReward(place)));
  }

  /** Called when the player taps "Refresh". Hides the opponents until the new ones arrive, at most for a second. */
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

  /** Draws the buttons of all stages. Selects the stage `wanted` if the player has reached it. */
  private refreshBtnGrade(wanted: number): void {
    const { stage: ownStage } = ArenaData;
    for (const stage of STAGES) this.showLock(stage);
    const isReached = wanted <= ownStage;
    if (isReached) {
      for (const stage of STAGES) this.gradeButton(stage).setPage('c_select', stage === wanted);
      this.selectStage = wanted;
    }
    // Opponents are always from the player's own stage, so only that one has the button for other opponents.
    const isOwnStageSelected = this.selectStage === ownStage;
    this.view.setPage('c_state', isOwnStageSelected);
  }

  /** Stages above the player's own say what he needs for them. They are locked until he may move up. */
  private showLock(stage: number): void {
    const button = this.gradeButton(stage);
    const isHigher = stage > ArenaData.stage;
    const isLocked = isHigher && !ArenaData.mayRiseTo(stage);
    button.setPage('c_lock', isLocked);
    if (isHigher) button.getChild('text_lv').text = conditionText(stage);
  }

  /** Called when the player taps a stage: shows its best players, or says what he needs to enter it. */
  private refreshArenaList(stage: number): void {
    this.refreshBtnGrade(stage);
    if (ArenaData.mayRiseTo(stage)) this.offerRise();
    else if (stage <= ArenaData.stage) ArenaLogic.sendArenaRank(stage, false);
    else prompt(NEEDS_LEVEL_AND_PLACE_TEXT, ArenaData.riseLevel(stage), ArenaData.risePlace);
  }

  /** Asks the player whether he wants to move up to the next stage. */
  private offerRise(): void {
    openPanel(P.COMMON_MESSAGEBOX, {
      content: TemplateReader.getLanguageById2(RISE_QUESTION_TEXT, stageName(ArenaData.stage + 1)),
      okHandler: Callback.of(null, ArenaLogic.sendUpgradeStage),
    });
  }

  // Battles

  /**
   * Called when the player wants to fight an opponent. He beats opponents below his own place at once (sweep), and
   * chooses his heroes for a battle against others.
   */
  private challenge(user: RefreshUser): void {
    guideDone();
    const hasAttempts = !!VipData.getSurplusValue(ATTACK);
    if (!hasAttempts) {
      this.buyAttempts(user);
      return;
    }
    ManageBasis.PanelManage.hidePanel(P.COMMON_TEAM_VIEW);
    const isSweep = !isFight(user.ranking, ArenaData.Rank);
    if (isSweep) {
      ArenaLogic.SendCampaignArenaSweep(user.ranking);
      return;
    }
    // `startBattle` attacks this opponent as soon as the player has chosen his heroes.
    this.templeuserData = user;
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: ATTACK,
      aryHero: heroCandidates(),
      nEnemyPower: user.power,
      hCallback: Callback.of(this, this.startBattle, [], false),
    });
  }

  /** Called when the player has chosen his heroes. */
  private startBattle(): void {
    const opponent = this.templeuserData;
    if (!opponent) return;
    ManageBasis.classes.CampaginLogic.reqBattleInfo(ATTACK, opponent.ranking, String(opponent.playerUid));
    ArenaData.lastRank = ArenaData.BestRank;
    const button = this.view.getChild('btn_fresh');
    button.enabled = false;
    timer.once(MS_AFTER_BATTLE, this, () => (button.enabled = true));
  }

  /** Offers to buy attempts. With an opponent, the battle against him starts after the purchase. */
  private buyAttempts(opponent: RefreshUser | null = null): void {
    const boughtToday = VipData.getBuyCount(ATTACK);
    const purchasesLeft = VipData.getVipAnyTimes(ATTEMPTS_ALLOWED) - boughtToday;
    if (purchasesLeft <= 0) {
      const hasHighestLimit = ArenaData.getNowTimeHigh();
      prompt(hasHighestLimit ? Text.NO_PURCHASE_LEFT : Text.MORE_WITH_VIP);
      return;
    }
    const price = TemplateReader.getPurchaseCost(ATTACK, boughtToday);
    const buy = () => {
      if (CharData.isShortOfGold(price)) return;
      const fightOpponent = opponent && Callback.of(this, () => this.challenge(opponent));
      VipLogic.sendCampaignTogetherBuyPurchase(ATTACK, fightOpponent);
    };
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      title: TemplateReader.getLanguageById(BUY_ATTEMPTS_TEXT),
      // The question closes if this number changes, because the price depends on it.
      about: () => VipData.getBuyCount(ATTACK),
      content: TemplateReader.getLanguageById2(BUY_QUESTION_TEXT, price, purchasesLeft),
      okHandler: Callback.of(null, buy),
    });
  }
}

/** The first reward that every victory in the arena pays. The setting lists them as "type:item:count,…". */
function standardReward(): { item: string; count: string } {
  const [firstReward] = TemplateReader.getGameConfig(Setting.ARENA_SPOILS).split(',');
  const [, item = '', count = ''] = firstReward.split(':');
  return { item, count };
}

/** What the player still needs to enter a higher stage (league): a higher level, or the stage before it. */
function conditionText(stage: number): string {
  const level = ArenaData.riseLevel(stage);
  const needsLevel = level > CharData.lv;
  return needsLevel
    ? TemplateReader.getLanguageById2(NEEDS_LEVEL_TEXT, level)
    : TemplateReader.getLanguageById2(RISE_FIRST_TEXT, stageName(stage - 1));
}

/**
 * Colour of an opponent's card (page of `c_color`): one for each range of places. `CARD_COLOUR_SETTING` has the limits
 * of the ranges: "1,10,100" means colour 0 for the places up to 10, and colour 1 for 11 to 100.
 */
function colourOf(place: number): number {
  const limits = TemplateReader.getGameConfig(CARD_COLOUR_SETTING).split(',').map(Number);
  if (place === 1) return 0;
  const range = limits.findIndex((limit, i) => limit < place && place <= (limits[i + 1] ?? 0));
  const isOutsideRanges = range < 0;
  return isOutsideRanges ? limits.length - 1 : range;
}
