import { explain } from '../../core/explain';
import { BattleConfig } from '../../battle/sim/BattleConfig';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitPlaces } from '../../core/splitList';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { LegionData } from '../../legion/LegionData';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto } from '../../proto/Proto';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { playClound } from '../cloudCover';
import { InstanceZSXYLogic, type WestStage } from './InstanceZSXYLogic';
import { chapterOf, MOST_STARS } from '../trials/trialRules';
import { onClickSetHero, listProps, showGuard } from './westGuards';
import { MOST_GUARDS } from './westRules';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const { API } = Proto;
const HELP_TEXT = 9900192;
const BEST_TEXT = 920005;
const NOW_TEXT = 920006;
const COMPLETE_TEXT = 920013;
const ATTEMPTS_TEXT = 920010;
const GARRISON_TEXT = 920011;
const COLUMNS = [Text.RANK, Text.NAME, 920002, 105215] as const;
const RANKING_SIZE = 100;
const DEFAULT_RANKING_ROWS = 20;

/** Position of a stage (battle) on the map: the path goes right, alternately up and down. */
const STAGE_DISTANCE = 318;
const placeOf = (stage: number) => ({ x: STAGE_DISTANCE * (stage % 100) - 152, y: stage % 2 ? 510 : 550 });
const PASSED = 0;
const NEXT = 1;
const NOT_REACHED = 3;
const WALK_MS = 800;
const MS_BETWEEN_CHAPTERS = 800;
const FIGURE_SCALE = 1.1;
const STAR_NAMES = ['com_star1', 'com_star2', 'com_star3'] as const;

const { DIR_RIGHT, DIR_BOTTOM_LEFT, DIR_BOTTOM_RIGHT, DIR_UP_RIGHT } = BattleConfig;
const { UNIT_BEHAVIOR_STAND, UNIT_BEHAVIOR_RUN, UNIT_BEHAVIOR_DEAD } = BattleConfig;

/** Main window of the western campaign: the path through a chapter, with the player at his current stage (battle). */
export class InstanceZSXY extends QF_Dialog<'FuBen/West'> {
  private m_curSelChapterIdx = 1;
  private m_curChapter: readonly WestStage[] = [];
  private readonly aryHeroAni = new Map<UiObject, GameAniBase>();
  /**
   * Id of the stage whose victory is about to be shown. Its boss is still drawn standing, so that the animation can
   * show his fall.
   */
  private defeatedNow = 0;

  constructor() {
    super('FuBen/West');
    const { view, area } = this;
    for (const name of ['lod_bg1', 'lod_bg2'] as const) area.getChild(name).url = ResConfig.getBg('bg_roma');
    area.getChild('lst_city').setRenderer(this, this.drawStage);
    area.scrollPane!.on('scroll', this, this.updateTime);
    view.getChild('lst_hero').setRenderer(this, this.drawGuard);
    view.getChild('btn_left').onClick(this, this.turnChapter, [-1]);
    view.getChild('btn_right').onClick(this, this.turnChapter, [1]);
    for (const name of ['btn_backLeft', 'btn_backRight'] as const) view.getChild(name).onClick(this, this.goBack);
    view.getChild('btn_add').onClick(this, () => InstanceZSXYLogic.onClickAdd());
    view.getChild('btn_reset').onClick(this, this.onClickReset);
    view.getChild('btn_tiaozhan').onClick(this, () => InstanceZSXYLogic.sendSweepAway());
    view.getChild('btn_mall').onClick(this, () => openPanel(PanelManageIdx.INSTANCE_ZSXY_MALL));
    view.getChild('btn_garrison').onClick(this, () => openPanel(PanelManageIdx.INSTANCE_ZSXY_HERO));
    view.getChild('btn_paihang').onClick(this, () => InstanceZSXYLogic.sendGetRank(RANKING_SIZE));
    view.getChild('btn_changeHero').onClick(this, () => onClickSetHero(this.m_curSelChapterIdx));
    view
      .getChild('btn_shop')
      .onClick(this, () => openPanel(PanelManageIdx.SHOP_DLG, { tab: GameDataConfig.SHOP_TYPE_ZSXY }));
  }

  private get area() {
    return this.view.getChild('com_battleArea');
  }

  private get run() {
    return InstanceZSXYLogic.data;
  }

  /** The chapter that contains the next stage of today's run. */
  private get m_CurMaxChapterIdx(): number {
    return chapterOf(this.run.getCurCanBattle());
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const won = this.run.takeWon();
    if (won && record?.isSceneBack) this.showVictory(won);
    else this.eventUpdateUI();
    GameEventManager.on(GameEventType.INSTANCE_ZSXY_UPDATE, this, this.eventUpdateUI);
    GameEventManager.on(GameEventType.INSTANCE_ZSXY_RED_UPDATE, this, this.updateInfo);
    GameEventManager.on(GameEventType.INSTANCE_SURPLUS_COUNT_UPDATE, this, this.updateInfo, []);
    GameEventManager.on(GameEventType.INSTANCE_ZSXY_RANK_UPDATE, this, this.onClickMoreRank);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignBuyFbWestBuffReq, this, this.updateInfo, []);
    GameEventManager.onMsg(API.ProtoCampaign_CampaignSetFbWestTeamsReq, this, this.updateChapter, [false]);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.endWalk();
    for (const figure of this.aryHeroAni.values()) figure.destroy();
    this.aryHeroAni.clear();
  }

  private endWalk(): void {
    Tween.clearAll(this.area.getChild('com_model'));
    Tween.clearAll(this.area.scrollPane);
  }

  // Showing a chapter

  private eventUpdateUI(): void {
    this.endWalk();
    this.m_curSelChapterIdx = this.m_CurMaxChapterIdx;
    this.updateChapter(true);
    this.showBuffPanel();
  }

  private showBuffPanel(): void {
    if (this.run.checkBuffCanBuyTimes()) openPanel(PanelManageIdx.INSTANCE_ZSXY_BUFF);
  }

  private updateChapter(scrolls: boolean): void {
    const { view, area, run, m_curSelChapterIdx: chapter } = this;
    this.m_curChapter = TemplateReader.getTemplateArray(TemplateReader.FB_WEST).filter(({ pid }) => pid === chapter);
    area.getChild('lst_city').numItems = this.m_curChapter.length;
    area.scrollPane!.updateContentSize();
    const row = TemplateReader.getTemplateById(TemplateReader.FB_WEST_LIST, chapter);
    view.getChild('text_cityName').text = row?.name ?? '';
    view.getChild('btn_left').visible = chapter > 1;
    view.getChild('btn_right').visible = chapter < this.m_CurMaxChapterIdx;
    const model = area.getChild('com_model');
    model.visible = chapter === this.m_CurMaxChapterIdx;
    if (model.visible) this.standAt(run.getCurCanBattle(), scrolls);
    else if (scrolls) area.scrollPane!.posX = 0;
    const isPassed = chapter < chapterOf(run.getCurCanBattle(true));
    view.setPage('c_clear', isPassed);
    if (isPassed) view.getChild('lst_hero').numItems = MOST_GUARDS;
    for (const name of ['btn_backLeft', 'btn_backRight'] as const)
      PlayerHeadFrameLogic.updateHead(view.getChild(name).getChild('com_hero'));
    this.updateTime();
    this.updateInfo();
  }

  private drawGuard(index: number, cell: UiOf<'FuBen/West.lst_hero_item'>): void {
    showGuard(cell.getChild('com_slot'), this.run.teams[this.m_curSelChapterIdx]?.aryValidHeroID[index]);
  }

  protected override belongingsChanged(): void {
    this.updateInfo();
  }

  private updateInfo(): void {
    const { view, run, m_curSelChapterIdx: chapter } = this;
    const row = TemplateReader.getTemplateById(TemplateReader.FB_WEST_LIST, chapter);
    view.getChild('text_power').text = TemplateReader.getLanguageById2(
      GARRISON_TEXT,
      ComFunConfig.frameColorCurrAndNeed(run.strengthOf(chapter), row?.power ?? 0),
    );
    const format = TemplateReader.getLanguageById2;
    const now = run.isAllPass()
      ? TemplateReader.getLanguageById(COMPLETE_TEXT)
      : run.getArrOrStrByNum(run.getCurCanBattle());
    view.getChild('text_now').text = format(NOW_TEXT, now);
    view.getChild('text_max').text = format(BEST_TEXT, run.maxPass ? run.getArrOrStrByNum(run.maxPass) : '--');
    view.getChild('text_starNum').text = format(Text.STARS_WON, run.getStarNum());
    view.getChild('text_times').text = format(ATTEMPTS_TEXT, InstanceZSXYLogic.attemptsLeft);
    listProps(view.getChild('lst_buff'), run.getMyBuffPropArr(), false);
    listProps(view.getChild('lst_buffEnemy'), run.getBuffEnemyArr(), true);
    view.setPage('c_noClear', run.reached > 1);
    for (const [button, isPossible] of [
      [view.getChild('btn_reset'), InstanceZSXYLogic.checkResetTimes()],
      [view.getChild('btn_tiaozhan'), InstanceZSXYLogic.checkSweepAwayTimes()],
    ] as const) {
      button.enabled = isPossible;
      button.showRedPoint(isPossible);
    }
    view.getChild('btn_mall').showRedPoint(InstanceZSXYLogic.checkGetMallReward());
    view.getChild('btn_garrison').showRedPoint(InstanceZSXYLogic.checkCanSetZsTeam());
  }

  // Figures of the player and of the bosses

  private figureAt(holder: UiObject): GameAniBase {
    let figure = this.aryHeroAni.get(holder);
    if (!figure) {
      figure = holder.node.addChild(new GameAniBase());
      figure.scale.set(FIGURE_SCALE);
      this.aryHeroAni.set(holder, figure);
    }
    return figure;
  }

  private drawStage(index: number, item: UiOf<'FuBen/west_stage'>): void {
    const { run } = this;
    const stage = this.m_curChapter[index];
    const nextStage = run.getCurCanBattle(true);
    const stars = run.fbStarInfo[stage.id] ?? 0;
    const opensAt = TemplateReader.getTemplateById(TemplateReader.FB_WEST_LIST, this.m_curSelChapterIdx)?.fblv ?? 0;
    item.name = `stage_${stage.id}`;
    item.setPage('c_position', index % 2);
    item.setPage('c_buff', stage.buff ? 1 : 0);
    item.setPage('c_lv', opensAt > CharData.lv);
    item.getChild('text_lv').text = TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, opensAt);
    item.setPage('c_state', stage.id === nextStage ? NEXT : stars ? PASSED : NOT_REACHED);
    item.getChild('text_name').text = stage.id === nextStage ? stage.name : '';
    const isDead = stage.id < nextStage && stage.id !== this.defeatedNow;
    const boss = this.figureAt(item.getChild('lod_boss'));
    boss.setData(stage.hid, DIR_BOTTOM_LEFT, isDead ? UNIT_BEHAVIOR_DEAD : UNIT_BEHAVIOR_STAND);
    boss.playEndFrame = isDead;
    STAR_NAMES.forEach((name, i) => {
      item.getChild(name).visible = stars > 0;
      item.getChild(name).setPage('c_type', i < Math.min(stars, MOST_STARS));
    });
    const place = item.getChild('area');
    place.offAll(this);
    place.onClick(this, this.onClickItem, [stage]);
  }

  private onClickItem({ id }: WestStage): void {
    const { run } = this;
    const chapter = TemplateReader.getTemplateById(TemplateReader.FB_WEST_LIST, chapterOf(id));
    if ((chapter?.fblv ?? 0) > CharData.lv)
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
        itemID: SysGameConfig.PLAYER_ATTR_EXP,
        memo: TemplateReader.getLanguageById2(Text.LEVEL_UNLOCKS, chapter!.fblv, chapter!.name),
      });
    else if (run.fbStarInfo[id]) return;
    else if (id === run.getCurCanBattle(true)) openPanel(PanelManageIdx.INSTANCE_ZSXY_BATTLE, { tempId: id });
    else prompt(Text.STAGE_BEFORE_FIRST);
  }

  private scrollOf(x: number): number {
    const pane = this.area.scrollPane!;
    return Math.min(Math.max(x - pane.viewWidth / 2, 0), pane.maxX);
  }

  private standAt(stage: number, scrolls: boolean): void {
    const { area } = this;
    const { x, y } = placeOf(stage);
    const model = area.getChild('com_model');
    model.setXY(x, y);
    model.getChild('text_name').text = CharData.charName;
    if (CharData.getHeadId)
      this.figureAt(model.getChild('lod_headTitle')).setData(CharData.getHeadId, DIR_RIGHT, UNIT_BEHAVIOR_STAND);
    if (scrolls) area.scrollPane!.posX = this.scrollOf(x);
  }

  /** After a victory: the boss falls and the player walks to the next stage. A new chapter appears behind clouds. */
  private showVictory(won: number): void {
    const nextStage = this.run.getCurCanBattle(true);
    if (chapterOf(nextStage) !== chapterOf(won)) {
      this.eventUpdateUI();
      playClound(this, () => {});
      return;
    }
    this.m_curSelChapterIdx = chapterOf(won);
    this.defeatedNow = won;
    this.updateChapter(true);
    this.defeatedNow = 0;
    this.standAt(won, true);
    const { area } = this;
    const item = area.getChild('lst_city').rowAt((won % 100) - 1) as UiOf<'FuBen/west_stage'> | null;
    if (item) this.figureAt(item.getChild('lod_boss')).playAni(UNIT_BEHAVIOR_DEAD, DIR_BOTTOM_LEFT);
    const model = area.getChild('com_model');
    const { x, y } = placeOf(nextStage);
    this.aryHeroAni
      .get(model.getChild('lod_headTitle'))
      ?.playAni(UNIT_BEHAVIOR_RUN, nextStage % 2 ? DIR_UP_RIGHT : DIR_BOTTOM_RIGHT, null, false, true);
    Tween.to(area.scrollPane, { posX: this.scrollOf(x) }, WALK_MS);
    Tween.to(model, { x, y }, WALK_MS, undefined, Callback.of(this, this.eventUpdateUI));
  }

  // Buttons that return to the player's position or show other chapters

  private updateTime(): void {
    const { area, m_curSelChapterIdx: chapter, m_CurMaxChapterIdx: runChapter, view } = this;
    const { posX, viewWidth } = area.scrollPane!;
    const { x } = area.getChild('com_model');
    const isHere = chapter === runChapter;
    // When the player's figure is outside the view, a button to return to it appears. `btn_backLeft` means that the
    // view is to the left of the figure.
    view.getChild('btn_backLeft').visible = isHere ? posX + viewWidth < x : chapter < runChapter;
    view.getChild('btn_backRight').visible = isHere ? posX > x : chapter > runChapter;
  }

  private goBack(): void {
    this.m_curSelChapterIdx = this.m_CurMaxChapterIdx;
    playClound(this, () => this.updateChapter(true));
  }

  private turnChapter(by: number): void {
    if (timer.isPending(this, this.allowArrows)) return;
    timer.once(MS_BETWEEN_CHAPTERS, this, this.allowArrows);
    this.m_curSelChapterIdx = Math.min(Math.max(this.m_curSelChapterIdx + by, 1), this.m_CurMaxChapterIdx);
    playClound(this, () => this.updateChapter(true));
  }

  private allowArrows(): void {}

  // Buttons

  private onClickReset(): void {
    const { run } = this;
    const next = TemplateReader.getTemplateById(TemplateReader.FB_WEST, run.getCurCanBattle(true));
    const reset = () => playClound(this, () => InstanceZSXYLogic.sendReset());
    const isTooStrong = Number(splitPlaces(next?.power_show)[0] ?? 0) > CharData.getTotalPower();
    const isStuck = !InstanceZSXYLogic.attemptsLeft || run.battleFlag || run.isAllPass();
    if (!isTooStrong && isStuck) reset();
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        content: TemplateReader.getLanguageById(isTooStrong ? Text.NEXT_STAGE_TOO_STRONG : Text.COULD_GO_ON),
        okHandler: Callback.of(null, reset),
      });
  }

  private onClickMoreRank(): void {
    const { aryRank, ownRank, ownRankInfo } = this.run;
    const rowOf = (name: string, flag: string, stars: string, rank: number) => ({
      aryParam: [
        name && `${name},${flag}`,
        stars,
        TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_40, rank),
      ],
    });
    openPanel(PanelManageIdx.COMMON_RANKING, {
      nType: 5,
      aryTitle: COLUMNS.map((id) => TemplateReader.getLanguageById(id)),
      aryItem: Array.from({ length: numberSetting(Setting.WEST_RANKS) || DEFAULT_RANKING_ROWS }, (_, i) => {
        const { name = '', strLegionFlagName = '', maxPass = '' } = aryRank[i] ?? {};
        return rowOf(name, strLegionFlagName, String(maxPass), i + 1);
      }),
      nOwnRank: ownRank,
      pOwnItem: rowOf(
        CharData.charName,
        LegionData.inst.legionFlagName,
        ownRankInfo ? String(ownRankInfo.maxPass) : '',
        ownRank,
      ),
    });
  }
}
