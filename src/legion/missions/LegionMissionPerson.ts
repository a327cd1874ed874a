import { text } from '../../core/languageText';
import { PrestigeReward } from '../rules';
import { BattleType } from '../../core/BattleType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { costCount } from '../../core/costs';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { MessageBoxID } from '../../core/MessageBoxID';
import { nextPrice } from '../../core/nextPrice';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TaskStatus } from '../../core/TaskStatus';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiOf } from '../../engine/ui/UiComponent';
import { heroCandidates } from '../../hero/teams/heroCandidates';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { Page } from '../../ui/framework/Page';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { MessageBox } from '../../ui/widgets/MessageBox';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import type { LegionMission_PersonItem } from '../LegionMission_Person';
import { fillMarkedRewards, PERFECT_OWN_MARK } from '../markedRewards';
import { heroesForWishes, wishesOf } from '../personMissions';
import { showOwnHero } from './ownHeroSlot';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import { WishPage } from './missionRules';

const CHEAP_RESETS_SETTING = 915045;
const RARE_QUALITY_SETTING = 915046;
const NEEDS_LEGION_TEXT = 601733;
const JOIN_TEXT = 601734;
const PRESTIGE_TEXT = 601636;
const LEFT_TODAY_TEXT = 601617;
const HOURS_TEXT = 601637;
const HEROES_TEXT = 601641;
/** Reasons why no hero can meet a wish now, for example "{wish} (hero away)". */
const WHY_NOT_TEXTS: Partial<Record<WishPage, TextId>> = {
  [WishPage.NO_SUCH_HERO]: 601659,
  [WishPage.HERO_AWAY]: 601660,
};
const TOO_FEW_TEXT = 601642;
const WISHES_OPEN_TEXT = 601666;
const NOTHING_TO_REPLACE_TEXT = 601658;
const NEXT_QUALITY_TEXT = 601691;
const BEST_QUALITY_TEXT = 601693;
const ASK_RESET_RARE_TEXT = 601702;
const ASK_RESET_TEXT = 601703;
const RARE_IS_LOST_TEXT = 601619;
const QUALITY_TEXTS: readonly TextId[] = [105272, 105273, 105274, 105275, 105276, 105675, 105676];
const BOXES = ['com_box1', 'com_box2', 'com_box3'] as const;
const BOX_CLAIMED = 1;

/** Pages of the controller "c_get" for a weekly reward box. */
enum BoxPage {
  NOT_REACHED,
  CLAIMABLE,
  CLAIMED,
}

/**
 * Missions for which the player sends heroes, with rewards for him and prestige for the legion. On the left are the
 * missions without heroes. A tap selects one, and `drawTask` shows its wishes and its team; `sendTeam` sends the
 * heroes. The missions under way are listed beside them; when the heroes have returned, a tap claims the reward.
 */
export class LegionMissionPerson extends Page<'Common/com_OwnTask'> {
  private freeMissions: LegionMission_PersonItem[] = [];
  private underWay: LegionMission_PersonItem[] = [];
  private chosen: LegionMission_PersonItem | null = null;
  /** Ids of the heroes selected for the mission. */
  private team: number[] = [];
  /** Ids of missions whose heroes had not returned at the last update. */
  private readonly missionsAway = new Set<number>();

  constructor() {
    super('Common/com_OwnTask');
    const { view } = this;
    const task = view.getChild('com_task');
    view.getChild('text_none').text = text(NEEDS_LEGION_TEXT);
    view.getChild('btn_jion').title = text(JOIN_TEXT);
    view.getChild('btn_jion').onClick(this, () => openPanel(P.LEGION_LIST_WND));
    view.getChild('btn_ok').onClick(this, this.askForReset);
    view.getChild('lis_item').setRenderer(this, this.drawFree);
    view.getChild('lis_own').setRenderer(this, this.drawUnderWay);
    task.getChild('lis_question').setRenderer(this, this.drawWish);
    task.getChild('lis_hero').setRenderer(this, this.drawPlace);
    task.getChild('btn_one').onClick(this, this.selectBestTeam);
    task.getChild('btn_go').onClick(this, () => this.sendTeam());
    BOXES.forEach((name, i) => view.getChild(name).onClick(this, this.openBox, [i]));
  }

  /** Shows the missions. Their red dot is gone until tomorrow, since the player has looked at them today. */
  override onDisplay(): boolean {
    super.onDisplay();
    GameLocalStorage.setItem(SysGameConfig.GAME_STORAGE_VIEW_MISSION_PERSON_TIME, Math.floor(CharData.time));
    this.update();

    for (const event of [E.LEGION_UPDATE, E.LEGION_MISSION_PERSON_UPDATE, E.LEGION_EXIT])
      GameEventManager.on(event, this, this.update);
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTimes);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Shows all missions, those without heroes on the left. A player without a legion only sees that he needs one. */
  private update(): void {
    const { view, missions } = this;
    view.setPage('c_jion', !LegionData.isHaveLegion());
    if (!LegionData.isHaveLegion()) return;
    this.freeMissions = missions.aryItem.filter(({ aryHeroID }) => !aryHeroID.length);
    this.underWay = missions.aryItem.filter(({ aryHeroID }) => aryHeroID.length);
    // The mission that the player has chosen stays. If its heroes have left, the first free one is chosen.
    const previousId = this.chosen?.id;
    this.chosen = this.freeMissions.find(({ id }) => id === previousId) ?? this.freeMissions[0] ?? null;
    if (this.chosen?.id !== previousId) this.team = [];

    const missionsLeft = Math.max(0, this.missionsPerDay - missions.completeValue);
    view.getChild('text_task_num').text = text(LEFT_TODAY_TEXT, missionsLeft, this.missionsPerDay);
    const isResetExpensive = missions.refreshTimes >= numberSetting(CHEAP_RESETS_SETTING);
    view.setPage('c_refresh', isResetExpensive);
    view.getChild('text_cost').text = String(this.resetPrice);
    view.getChild('text_task_up').text = this.qualityTip();

    this.showPrestige();
    this.updateTimes();
    this.drawTask();
  }

  /** Shows the prestige that the player has earned this week, and the reward boxes that it opens. */
  private showPrestige(): void {
    const { view, boxes } = this;
    const { prestige, aryState } = this.missions;
    view.getChild('text_num').text = text(PRESTIGE_TEXT, prestige);
    const bar = view.getChild('bar_progress');
    bar.max = boxes.at(-1)?.point ?? 1;
    bar.value = prestige;
    boxes.forEach(({ point }, i) => {
      const box = view.getChild(BOXES[i]);
      const unclaimedPage = prestige >= point ? BoxPage.CLAIMABLE : BoxPage.NOT_REACHED;
      box.title = String(point);
      box.setPage('c_get', aryState[i] === BOX_CLAIMED ? BoxPage.CLAIMED : unclaimedPage);
    });
  }

  /** Called every second: updates the times, and reports missions whose heroes have returned. */
  private updateTimes(): void {
    if (!LegionData.isHaveLegion()) return;
    const { view } = this;
    const timeUntil = (until: number) => ComFunConfig.frameTime(Math.max(0, until - CharData.time));
    const [, tomorrow] = LegionData.today();
    view.getChild('text_time1').text = text(Text.RESETS_IN, timeUntil(this.missions.prestigeRefreshTime));
    view.getChild('text_itme').text = text(Text.RESETS_IN, timeUntil(tomorrow));
    view.getChild('lis_item').numItems = this.freeMissions.length;
    view.getChild('lis_item').selectedIndex = this.chosen ? this.freeMissions.indexOf(this.chosen) : -1;
    view.getChild('lis_own').numItems = this.underWay.length;

    // Reports a mission to the analytics service when its heroes return while this page is open.
    for (const { id, finishTime } of this.underWay) {
      const isAway = finishTime > CharData.time;
      if (isAway) this.missionsAway.add(id);
      else if (this.missionsAway.delete(id)) LegionLogic.reportMission(id, TaskStatus.COMPLETED);
    }
  }

  /** Text for the level at which missions of a higher quality appear, for example "Epic missions from Lv. 60". */
  private qualityTip(): string {
    const bestQualities = new Map<number, number>();
    for (const { lv, quality } of TemplateReader.getTemplateArray(TemplateReader.FACTION_PERSON_MISSION))
      bestQualities.set(lv, Math.max(bestQualities.get(lv) ?? 0, quality));
    const steps = [...bestQualities].map(([level, quality]) => ({ level, quality })).sort((a, b) => a.level - b.level);
    const current = steps.findLast(({ level }) => level <= CharData.lv) ?? steps[0];
    const next = steps.find(({ level, quality }) => level > CharData.lv && quality > current.quality);
    return next ? text(NEXT_QUALITY_TEXT, text(QUALITY_TEXTS[next.quality - 1]), next.level) : text(BEST_QUALITY_TEXT);
  }

  /** Shows a mission without heroes. A tap shows its details and an empty team. */
  private drawFree(index: number, item: UiButton<'Common/com_OwnTask.lis_item_item'>): void {
    const mission = this.freeMissions[index];
    const { row } = mission;
    // A reward is "type:id:count".
    const idOf = (reward: string) => Number(reward.split(':')[1]);
    const prestigeReward = splitList(row.rewards).find(
      (reward) => idOf(reward) === GameDataConfig.RESOURCE_ID_LEGION_PRESTIGE,
    );

    item.name = `mission_${mission.id}`;
    item.getChild('text_name').text = row.name;
    item.getChild('text_name').color = ComFunConfig.getColorOfQuality(row.quality);
    item.getChild('text_des1').text = text(HOURS_TEXT, Math.ceil(row.time / 3600));
    item.getChild('text_des2').text = text(Text.PRESTIGE_GAINED, costCount(prestigeReward));
    item.offAll(this);
    item.onClick(this, () => {
      this.chosen = mission;
      this.team = [];
      this.updateTimes();
      this.drawTask();
    });
  }

  /** Shows a mission whose heroes are away. When they have returned, a tap claims the reward. */
  private drawUnderWay(index: number, item: UiButton<'Common/com_OwnTask.lis_own_item'>): void {
    const mission = this.underWay[index];
    const secondsLeft = mission.finishTime - CharData.time;
    item.name = `way_${mission.id}`;
    item.setPage('c_state', secondsLeft <= 0);
    ComSlot.setComSlot(item.getChild('n1'), `${ComSlot.HERO}:${mission.aryHeroID[0]}:1`, false).setOnClick(false);
    item.getChild('text_title2').text = mission.row.name;
    item.getChild('text_title2').color = ComFunConfig.getColorOfQuality(mission.row.quality);
    item.getChild('text_des1').text = text(Text.BACK_IN, ComFunConfig.frameTime(Math.max(0, secondsLeft)));
    item.offAll(this);
    item.onClick(this, () => {
      const hasReturned = mission.finishTime <= CharData.time;
      if (hasReturned) LegionLogic.sendGetPersonReward(mission.id, 0, item);
      else this.openDetails(mission);
    });
  }

  /** Shows the details of a mission under way. When its reward has been claimed, the same window shows the next one. */
  private openDetails(mission: LegionMission_PersonItem): void {
    const missions = [...new Set([mission, ...this.underWay])];
    openPanel(P.LEGION_MISSION_SEE_PERSON, { param: missions.map(({ id }) => id).join(':') });
  }

  // Details of the chosen mission, and the heroes for it

  /** Shows the wishes and rewards of the chosen mission, and the heroes that the player has selected for it. */
  private drawTask(): void {
    const task = this.view.getChild('com_task');
    task.visible = !!this.chosen;
    if (!this.chosen) return;
    const { name, rewards, rewards_perfect: perfect, num: neededHeroes } = this.chosen.row;
    task.getChild('text_title').text = name;
    task.getChild('lis_question').numItems = wishesOf(this.chosen, this.team).length;
    fillMarkedRewards(task.getChild('lis_reward1'), [perfect, rewards].filter(Boolean).join(','), {
      perfect,
      mark: PERFECT_OWN_MARK,
    });

    task.getChild('lis_hero').numItems = neededHeroes;
    const teamSize = ComFunConfig.frameColorCurrAndNeed(this.team.length, neededHeroes);
    task.getChild('text_title2').text = text(HEROES_TEXT, teamSize);
  }

  /** Shows a wish, which is a condition for the perfect reward, and why the player has no hero to meet it. */
  private drawWish(index: number, item: UiOf<'Common/mission_wish'>): void {
    const { text: description } = wishesOf(this.chosen!, this.team)[index];
    const page = this.wishPage(index);
    item.setPage('c_state', page);
    const whyNotText = WHY_NOT_TEXTS[page];
    item.getChild('text_message').text = whyNotText ? text(whyNotText, description) : description;
  }

  /** Whether the selected heroes meet a wish. If not, whether other heroes of the player could. */
  private wishPage(index: number): WishPage {
    const isMetBy = (heroIds: number[]) => wishesOf(this.chosen!, heroIds)[index].isMet;
    if (isMetBy(this.team)) return WishPage.MET;
    const ownHeroes = Object.values(HeroData.getHero());
    if (!isMetBy(ownHeroes.map(({ id }) => id))) return WishPage.NO_SUCH_HERO;
    const heroesThere = ownHeroes.filter(({ uid }) => !this.missions.aryUseHeroUID.includes(uid));
    return isMetBy(heroesThere.map(({ id }) => id)) ? WishPage.OPEN : WishPage.HERO_AWAY;
  }

  /** Shows a place in the team. A tap removes its hero; at an empty place it opens the selection of heroes. */
  private drawPlace(index: number, item: UiButton<'Common/mission_place'>): void {
    const hero = this.team[index];
    item.setPage('c_add', !hero);
    if (hero) showOwnHero(item.getChild('slot'), hero);
    item.offAll(this);
    item.onSwitch(this, () => {
      if (!hero) {
        this.chooseTeam();
        return;
      }
      this.team.splice(index, 1);
      this.drawTask();
    });
  }

  /** Selects the heroes for the chosen mission: first those that meet a wish, then the strongest. */
  private selectBestTeam(): void {
    const { chosen, missions } = this;
    const strongestFirst = Object.values(HeroData.getHero())
      .filter(({ uid }) => !missions.aryUseHeroUID.includes(uid))
      .sort((a, b) => b.strength - a.strength);
    const wishedHeroes = heroesForWishes(chosen!, strongestFirst);
    const allHeroes = new Set([...wishedHeroes, ...strongestFirst.map(({ id }) => id)]);
    this.team = [...allHeroes].slice(0, chosen!.row.num);
    if (this.team.length < chosen!.row.num) prompt(TOO_FEW_TEXT);
    this.drawTask();
  }

  /** Opens the window in which the player selects the heroes for the chosen mission. */
  private chooseTeam(): void {
    const { num: neededHeroes } = this.chosen!.row;
    const takeTeam = (uids: readonly (number | string)[]) => {
      // Empty places have the uid 0.
      const heroUids = uids.map(Number).filter((uid) => uid > 0);
      this.team = heroUids.map((uid) => HeroData.HeroUidToId(uid)).slice(0, neededHeroes);
      this.drawTask();
    };
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: BattleType.COMBAT_TYPE_LEGION_TASK,
      nCombatBtnLangId: Text.CONFIRM_CHOICE,
      strBan: this.chosen!.getDemand(),
      nSpecifiedHeroValue: neededHeroes,
      strSpecifiedDefaultHero: this.team.join(','),
      // All heroes are allowed, except for those who are on other missions.
      aryHero: heroCandidates('', this.missions.aryUseHeroUID.map(String)),
      // `false`: the callback can run several times.
      hCallback: Callback.of(this, takeTeam, [], false),
    });
  }

  /** Sends the selected heroes on the chosen mission. If they don't meet all its wishes, the player confirms first. */
  private sendTeam({ acceptsOpenWishes = false } = {}): void {
    const { chosen, missions } = this;
    if (!chosen) return;
    if (missions.completeValue >= this.missionsPerDay) prompt(Text.NO_MISSION_LEFT);
    else if (this.team.length < chosen.row.num) prompt(TOO_FEW_TEXT);
    else if (!acceptsOpenWishes && !wishesOf(chosen, this.team).every(({ isMet }) => isMet))
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: text(WISHES_OPEN_TEXT),
        okHandler: Callback.of(this, () => this.sendTeam({ acceptsOpenWishes: true })),
      });
    else {
      const uids = this.team.map((id) => HeroData.getHeroById(id)?.uid);
      LegionLogic.sendDispatcherMission(chosen.id, uids.join(','));
    }
  }

  // Weekly reward boxes, and the replacement of missions

  /** Claims a weekly reward box, or shows what is in it. */
  private openBox(index: number): void {
    const { missions, boxes, view } = this;
    const { id, point, rewards } = boxes[index];
    const canClaim = missions.aryState[index] !== BOX_CLAIMED && missions.prestige >= point;
    if (canClaim) LegionLogic.sendGetPersonWeekReward(id);
    else openPanel(P.COMMON_BOXREVIEW, { reward: rewards, ArrowState: 0, BoxCom: view.getChild(BOXES[index]) });
  }

  private get resetPrice(): number {
    const prices = splitList(TemplateReader.getGameConfig(Setting.MISSION_RESET_PRICES));
    return costCount(nextPrice(prices, this.missions.refreshTimes));
  }

  /** Replaces the free missions by new ones for gold, after a question. */
  private askForReset(): void {
    const hasNoMissionLeft = this.missions.completeValue >= this.missionsPerDay;
    if (hasNoMissionLeft) {
      prompt(Text.NO_MISSION_LEFT);
      return;
    }
    if (!this.freeMissions.length) {
      prompt(NOTHING_TO_REPLACE_TEXT);
      return;
    }
    const price = this.resetPrice;
    openPanel(P.COMMON_MESSAGEBOX, {
      ...this.resetQuestion(price),
      price,
      // The question closes when the price changes.
      about: () => this.resetPrice,
      okHandler: Callback.of(null, () => resetMissions(price)),
    });
  }

  /**
   * The question before missions are replaced. A player who has switched it off is still asked before he loses a rare
   * mission.
   */
  private resetQuestion(price: number) {
    const losesRare = this.freeMissions.some(({ row }) => row.quality >= numberSetting(RARE_QUALITY_SETTING));
    const isSwitchedOff = MessageBox.IsPopupHide(MessageBoxID.LEGION_TASK_RESET, price);
    if (isSwitchedOff && losesRare) return { state: MessageBoxKind.QUESTION, content: text(RARE_IS_LOST_TEXT) };
    // If this question is switched off, the message box does not appear and answers with "yes" at once.
    return {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.LEGION_TASK_RESET,
      content: text(losesRare ? ASK_RESET_RARE_TEXT : ASK_RESET_TEXT, price),
    };
  }

  private get missions() {
    return LegionData.inst.m_pLegionMission_Person;
  }

  /** Table rows of the weekly reward boxes, which the player earns by his prestige. */
  private get boxes() {
    return TemplateReader.getTemplateArray(TemplateReader.FACTION_PRESTIGE_REWARD)
      .filter(({ type }) => type === PrestigeReward.WEEKLY_BOX)
      .slice(0, BOXES.length);
  }

  private get missionsPerDay(): number {
    return TemplateReader.getTemplateById(TemplateReader.USERLV, CharData.lv)?.factionMissionNum ?? 0;
  }
}

/** Buys new missions. If the player lacks gold, shows where he gets it. */
function resetMissions(price: number): void {
  const { RESOURCE_ID_GOLD } = GameDataConfig;
  if (CharData.getResValue(RESOURCE_ID_GOLD) >= price) LegionLogic.sendRefreshPersonMission();
  else openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: RESOURCE_ID_GOLD, demandNum: price });
}
