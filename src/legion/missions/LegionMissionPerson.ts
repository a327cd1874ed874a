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
import { BanLogic } from '../../hero/teams/BanLogic';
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
import { wishesOf } from '../personMissions';
import { showOwnHero } from './ownHeroSlot';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const CHEAP_RESETS_SETTING = 915045;
const RARE_QUALITY_SETTING = 915046;
const NEEDS_LEGION_TEXT = 601733;
const JOIN_TEXT = 601734;
const PRESTIGE_TEXT = 601636;
const LEFT_TODAY_TEXT = 601617;
const HOURS_TEXT = 601637;
const HEROES_TEXT = 601641;
const NO_SUCH_HERO_TEXT = 601659;
const HERO_AWAY_TEXT = 601660;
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

const text = (id: TextId, ...values: unknown[]) => TemplateReader.getLanguageById2(id, ...values);

/** Missions for which the player sends heroes, with rewards for him and prestige for the legion. */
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
    task.getChild('btn_one').onClick(this, () => {
      this.team = this.bestTeam();
      if (this.team.length < this.chosen!.row.num) prompt(TOO_FEW_TEXT);
      this.drawTask();
    });
    task.getChild('btn_go').onClick(this, () => this.sendTeam(false));
    BOXES.forEach((name, i) => view.getChild(name).onClick(this, this.openBox, [i]));
  }

  private get missions() {
    return LegionData.inst.m_pLegionMission_Person;
  }

  private get boxes() {
    return TemplateReader.getTemplateArray(TemplateReader.FACTION_PRESTIGE_REWARD)
      .filter(({ type }) => type === PrestigeReward.WEEKLY_BOX)
      .slice(0, BOXES.length);
  }

  private get missionsPerDay(): number {
    return TemplateReader.getTemplateById(TemplateReader.USERLV, CharData.lv)?.factionMissionNum ?? 0;
  }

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

  private update(): void {
    const { view, missions } = this;
    view.setPage('c_jion', LegionData.isHaveLegion() ? 0 : 1);
    if (!LegionData.isHaveLegion()) return;
    this.freeMissions = missions.aryItem.filter(({ aryHeroID }) => !aryHeroID.length);
    this.underWay = missions.aryItem.filter(({ aryHeroID }) => aryHeroID.length);
    const before = this.chosen?.id;
    this.chosen = this.freeMissions.find(({ id }) => id === before) ?? this.freeMissions[0] ?? null;
    if (this.chosen?.id !== before) this.team = [];
    view.getChild('text_num').text = text(PRESTIGE_TEXT, missions.prestige);
    view.getChild('text_task_num').text = text(
      LEFT_TODAY_TEXT,
      Math.max(0, this.missionsPerDay - missions.completeValue),
      this.missionsPerDay,
    );
    view.setPage('c_refresh', missions.refreshTimes < numberSetting(CHEAP_RESETS_SETTING) ? 0 : 1);
    view.getChild('text_cost').text = String(this.resetPrice);
    view.getChild('text_task_up').text = this.qualityTip();
    const bar = view.getChild('bar_progress');
    bar.max = this.boxes.at(-1)?.point ?? 1;
    bar.value = missions.prestige;
    this.boxes.forEach(({ point }, i) => {
      const box = view.getChild(BOXES[i]);
      box.title = String(point);
      box.setPage('c_get', missions.aryState[i] === 1 ? 2 : missions.prestige >= point ? 1 : 0);
    });
    this.updateTimes();
    this.drawTask();
  }

  /** Updates the times, and reports missions whose heroes have returned. */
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
    this.reportReturns();
  }

  private reportReturns(): void {
    for (const { id, finishTime } of this.underWay)
      if (finishTime > CharData.time) this.missionsAway.add(id);
      else if (this.missionsAway.delete(id)) LegionLogic.reportMission(id, TaskStatus.COMPLETED);
  }

  /** Text for the level at which missions of a higher quality appear. */
  private qualityTip(): string {
    const best = new Map<number, number>();
    for (const { lv, quality } of TemplateReader.getTemplateArray(TemplateReader.FACTION_PERSON_MISSION))
      best.set(lv, Math.max(best.get(lv) ?? 0, quality));
    const steps = [...best].sort(([a], [b]) => a - b);
    const [, current] = steps.findLast(([from]) => from <= CharData.lv) ?? steps[0] ?? [0, 0];
    const next = steps.find(([from, quality]) => from > CharData.lv && quality > current);
    return next ? text(NEXT_QUALITY_TEXT, text(QUALITY_TEXTS[next[1] - 1]), next[0]) : text(BEST_QUALITY_TEXT);
  }

  private drawFree(index: number, item: UiButton<'Common/com_OwnTask.lis_item_item'>): void {
    const mission = this.freeMissions[index];
    const { row } = mission;
    const prestige = splitList(row.rewards)
      .map((entry) => entry.split(':').map(Number))
      .find(([, id]) => id === GameDataConfig.RESOURCE_ID_LEGION_PRESTIGE);
    item.name = `mission_${mission.id}`;
    item.getChild('text_name').text = row.name;
    item.getChild('text_name').color = ComFunConfig.getColorOfQuality(row.quality);
    item.getChild('text_des1').text = text(HOURS_TEXT, Math.ceil(row.time / 3600));
    item.getChild('text_des2').text = text(Text.PRESTIGE_GAINED, prestige?.[2] ?? 0);
    item.offAll(this);
    item.onClick(this, () => {
      this.chosen = mission;
      this.team = [];
      this.updateTimes();
      this.drawTask();
    });
  }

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
      if (mission.finishTime <= CharData.time) LegionLogic.sendGetPersonReward(mission.id);
      else
        openPanel(P.LEGION_MISSION_SEE_PERSON, {
          param: [...new Set([mission, ...this.underWay])].map(({ id }) => id).join(':'),
        });
    });
  }

  // Details of the chosen mission, and the heroes for it

  private drawTask(): void {
    const task = this.view.getChild('com_task');
    task.visible = !!this.chosen;
    if (!this.chosen) return;
    const { row } = this.chosen;
    task.getChild('text_title').text = row.name;
    task.getChild('lis_question').numItems = wishesOf(this.chosen, this.team).length;
    fillMarkedRewards(task.getChild('lis_reward1'), [row.rewards_perfect, row.rewards].filter(Boolean).join(','), {
      perfect: row.rewards_perfect,
      mark: PERFECT_OWN_MARK,
    });
    task.getChild('lis_hero').numItems = row.num;
    task.getChild('text_title2').text = text(
      HEROES_TEXT,
      ComFunConfig.frameColorCurrAndNeed(this.team.length, row.num),
    );
  }

  private drawWish(index: number, item: UiOf<'Common/mission_wish'>): void {
    const { text: describe, isMet } = wishesOf(this.chosen!, this.team)[index];
    const anyMeets = (ids: number[]) => wishesOf(this.chosen!, ids)[index].isMet;
    const owned = Object.values(HeroData.getHero());
    const away = this.missions.aryUseHeroUID;
    const isOwned = anyMeets(owned.map(({ id }) => id));
    const isThere = anyMeets(owned.filter(({ uid }) => !away.includes(uid)).map(({ id }) => id));
    item.setPage('c_state', isMet ? 3 : !isOwned ? 1 : !isThere ? 2 : 0);
    item.getChild('text_message').text =
      isMet || isThere ? describe : text(isOwned ? HERO_AWAY_TEXT : NO_SUCH_HERO_TEXT, describe);
  }

  private drawPlace(index: number, item: UiButton<'Common/mission_place'>): void {
    const id = this.team[index];
    item.setPage('c_add', id ? 0 : 1);
    if (id) showOwnHero(item.getChild('slot'), id);
    item.offAll(this);
    item.onSwitch(this, () => {
      if (!id) {
        this.chooseTeam();
        return;
      }
      this.team.splice(index, 1);
      this.drawTask();
    });
  }

  /** Automatic selection: heroes that fulfil a wish first, then the strongest. */
  private bestTeam(): number[] {
    const away = this.missions.aryUseHeroUID;
    const availableHeroes = Object.values(HeroData.getHero())
      .filter(({ uid }) => !away.includes(uid))
      .sort((a, b) => b.strength - a.strength);
    const picked = new BanLogic(this.chosen!.getDemand()).autoTeam(
      availableHeroes.map((heroData) => ({ heroData })),
      null,
      true,
    );
    return [...new Set([...picked.filter((id) => id > 0), ...availableHeroes.map(({ id }) => id)])].slice(
      0,
      this.chosen!.row.num,
    );
  }

  private chooseTeam(): void {
    const { num } = this.chosen!.row;
    openPanel(P.HERO_TEAM_WND, {
      nFormationID: BattleType.COMBAT_TYPE_LEGION_TASK,
      nCombatBtnLangId: Text.CONFIRM_CHOICE,
      strBan: this.chosen!.getDemand(),
      nSpecifiedHeroValue: num,
      strSpecifiedDefaultHero: this.team.join(','),
      aryHero: heroCandidates('', this.missions.aryUseHeroUID.map(String)),
      hCallback: Callback.of(
        this,
        (uids: readonly (number | string)[]) => {
          const ids = uids.map(Number).filter((uid) => uid > 0);
          this.team = ids.map((uid) => HeroData.HeroUidToId(uid)).slice(0, num);
          this.drawTask();
        },
        [],
        false,
      ),
    });
  }

  private sendTeam(isSure: boolean): void {
    const { chosen, missions } = this;
    if (!chosen) return;
    if (missions.completeValue >= this.missionsPerDay) prompt(Text.NO_MISSION_LEFT);
    else if (this.team.length < chosen.row.num) prompt(TOO_FEW_TEXT);
    else if (!isSure && !wishesOf(chosen, this.team).every(({ isMet }) => isMet))
      openPanel(P.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: text(WISHES_OPEN_TEXT),
        okHandler: Callback.of(this, () => this.sendTeam(true)),
      });
    else {
      const uids = this.team.map((id) => HeroData.getHeroById(id)?.uid);
      LegionLogic.sendDispatcherMission(chosen.id, uids.join(','));
    }
  }

  // Weekly reward boxes, and the replacement of missions

  private openBox(index: number): void {
    const { missions, boxes, view } = this;
    const { id, point, rewards } = boxes[index];
    if (missions.aryState[index] !== 1 && missions.prestige >= point) LegionLogic.sendGetPersonWeekReward(id);
    else openPanel(P.COMMON_BOXREVIEW, { reward: rewards, ArrowState: 0, BoxCom: view.getChild(BOXES[index]) });
  }

  private get resetPrice(): number {
    const prices = splitList(TemplateReader.getGameConfig(Setting.MISSION_RESET_PRICES));
    return costCount(nextPrice(prices, this.missions.refreshTimes));
  }

  private askForReset(): void {
    const isSpent = this.missions.completeValue >= this.missionsPerDay;
    if (isSpent || !this.freeMissions.length) {
      prompt(isSpent ? Text.NO_MISSION_LEFT : NOTHING_TO_REPLACE_TEXT);
      return;
    }
    const price = this.resetPrice;
    const isRare = this.freeMissions.some((mission) => mission.row.quality >= numberSetting(RARE_QUALITY_SETTING));
    // The player may have switched off this confirmation. Warn him all the same before a rare mission is replaced.
    const isWarning = isRare && MessageBox.IsPopupHide(MessageBoxID.LEGION_TASK_RESET, price);
    openPanel(P.COMMON_MESSAGEBOX, {
      state: isWarning ? MessageBoxKind.QUESTION : MessageBoxKind.HIDEABLE_QUESTION,
      popupID: isWarning ? 0 : MessageBoxID.LEGION_TASK_RESET,
      price,
      about: () => this.resetPrice,
      content: isWarning ? text(RARE_IS_LOST_TEXT) : text(isRare ? ASK_RESET_RARE_TEXT : ASK_RESET_TEXT, price),
      okHandler: Callback.of(null, () => {
        const { RESOURCE_ID_GOLD } = GameDataConfig;
        if (CharData.getResValue(RESOURCE_ID_GOLD) >= price) LegionLogic.sendRefreshPersonMission();
        else openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID: RESOURCE_ID_GOLD, demandNum: price });
      }),
    });
  }
}
