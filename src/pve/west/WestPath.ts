import { BattleConfig } from '../../battle/sim/BattleConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { Callback } from '../../engine/Callback';
import { clamp } from '../../engine/clamp';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { CharData } from '../../player/CharData';
import { GameAniBase } from '../../ui/framework/GameAniBase';
import { chapterOf } from '../trials/trialRules';
import { type WestStage, chapterRow } from './InstanceZSXYData';
import { InstanceZSXYLogic } from './InstanceZSXYLogic';
import { numberInChapter } from './westRules';

/** Geometry of the path, in pixels. It goes right, alternately up and down. */
const FIRST_STAGE_X = 166;
const STAGE_DISTANCE = 318;
const UPPER_Y = 510;
const LOWER_Y = 550;
const isUpperStage = (stage: number) => numberInChapter(stage) % 2 === 1;
const positionOf = (stage: number) => ({
  x: FIRST_STAGE_X + STAGE_DISTANCE * (numberInChapter(stage) - 1),
  y: isUpperStage(stage) ? UPPER_Y : LOWER_Y,
});

/** Pages of `c_state` for a stage. */
enum StagePage {
  PASSED = 0,
  NEXT = 1,
  NOT_REACHED = 3,
}

const WALK_MS = 800;
const FIGURE_SCALE = 1.1;
const STAR_NAMES = ['com_star1', 'com_star2', 'com_star3'] as const;

const { DIR_RIGHT, DIR_BOTTOM_LEFT, DIR_BOTTOM_RIGHT, DIR_UP_RIGHT } = BattleConfig;
const { UNIT_BEHAVIOR_STAND, UNIT_BEHAVIOR_RUN, UNIT_BEHAVIOR_DEAD } = BattleConfig;

type StageItem = UiOf<'FuBen/west_stage'>;

/**
 * The path through a chapter of the western campaign: its stages (battles) with their bosses, and the player's figure
 * at the next stage of his run. A tap on that stage opens the choice of bosses. After a victory, the figure runs on.
 */
export class WestPath {
  /** Stages of the shown chapter. */
  private m_curChapter: readonly WestStage[] = [];
  /** Figures of the player and of the bosses, by the component that contains them. */
  private readonly aryHeroAni = new Map<UiObject, GameAniBase>();

  constructor(private readonly area: UiOf<'FuBen/West.com_battleArea'>) {
    for (const name of ['lod_bg1', 'lod_bg2'] as const) area.getChild(name).url = ResConfig.getBg('bg_roma');
    area.getChild('lst_city').setRenderer(this, this.drawStage);
  }

  private get run() {
    return InstanceZSXYLogic.data;
  }

  /** Draws a chapter. `scrolls`: to the player's figure, or to the beginning of a chapter without him. */
  show(chapter: number, { scrolls }: { scrolls: boolean }): void {
    const { area } = this;
    this.m_curChapter = TemplateReader.getTemplateArray(TemplateReader.FB_WEST).filter(({ pid }) => pid === chapter);
    area.getChild('lst_city').numItems = this.m_curChapter.length;
    area.scrollPane!.updateContentSize();
    const playerStage = this.run.getCurCanBattle();
    const isPlayerHere = chapterOf(playerStage) === chapter;
    area.getChild('com_model').visible = isPlayerHere;
    if (isPlayerHere) this.standAt(playerStage, { scrolls });
    else if (scrolls) area.scrollPane!.posX = 0;
  }

  /** Draws a stage with its strongest boss, and the stars that the player has won there in this run. */
  private drawStage(index: number, item: StageItem): void {
    const { run } = this;
    const stage = this.m_curChapter[index];
    const isNext = stage.id === run.nextStage;
    const stars = run.getFbStarInfo()[stage.id] ?? 0;
    const chapterLevel = chapterRow(stage.pid)?.fblv ?? 0;
    const isChapterLocked = chapterLevel > CharData.lv;
    const hasBuffOffer = !!stage.buff;
    item.name = `stage_${stage.id}`;
    // Every second stage lies lower on the path.
    item.setPage('c_position', index % 2);
    item.setPage('c_buff', hasBuffOffer);
    item.setPage('c_lv', isChapterLocked);
    item.getChild('text_lv').text = TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, chapterLevel);
    const otherPage = stars ? StagePage.PASSED : StagePage.NOT_REACHED;
    item.setPage('c_state', isNext ? StagePage.NEXT : otherPage);
    item.getChild('text_name').text = isNext ? stage.name : '';
    STAR_NAMES.forEach((name, i) => {
      item.getChild(name).visible = stars > 0;
      item.getChild(name).setPage('c_type', i < stars);
    });

    // Bosses whom the player has beaten in this run lie on the ground: only the last frame of their fall is shown.
    const isBeaten = stage.id < run.nextStage;
    const boss = this.figureAt(item.getChild('lod_boss'));
    boss.setData(stage.hid, DIR_BOTTOM_LEFT, isBeaten ? UNIT_BEHAVIOR_DEAD : UNIT_BEHAVIOR_STAND);
    boss.playEndFrame = isBeaten;

    const touchArea = item.getChild('area');
    touchArea.offAll(this);
    touchArea.onClick(this, this.onClickItem, [stage]);
  }

  /** Opens the choice of bosses if the stage is the next one. Otherwise tells the player what he has to do first. */
  private onClickItem({ id, pid }: WestStage): void {
    const { run } = this;
    const chapter = chapterRow(pid);
    const lacksLevel = !!chapter && chapter.fblv > CharData.lv;
    if (lacksLevel) {
      // Shows where the player can get experience.
      openPanel(PanelManageIdx.COMMON_ITEM_ACCESSPOPUP, {
        itemID: SysGameConfig.PLAYER_ATTR_EXP,
        memo: TemplateReader.getLanguageById2(Text.LEVEL_UNLOCKS, chapter.fblv, chapter.name),
      });
      return;
    }
    const isPassed = !!run.getFbStarInfo()[id];
    if (isPassed) return;
    if (id === run.nextStage) openPanel(PanelManageIdx.INSTANCE_ZSXY_BATTLE, { tempId: id });
    else prompt(Text.STAGE_BEFORE_FIRST);
  }

  /** Puts the player's figure beside a stage; with `scrolls`, also moves the stage to the middle of the screen. */
  private standAt(stage: number, { scrolls }: { scrolls: boolean }): void {
    const { area } = this;
    const { x, y } = positionOf(stage);
    const model = area.getChild('com_model');
    model.setXY(x, y);
    model.getChild('text_name').text = CharData.charName;
    const { getHeadId: portraitHero } = CharData;
    if (portraitHero)
      this.figureAt(model.getChild('lod_headTitle')).setData(portraitHero, DIR_RIGHT, UNIT_BEHAVIOR_STAND);
    if (scrolls) area.scrollPane!.posX = this.scrollPositionFor(x);
  }

  /** Scroll position at which a point of the path is in the middle of the screen, as far as the path reaches. */
  private scrollPositionFor(x: number): number {
    const pane = this.area.scrollPane!;
    return clamp(x - pane.viewWidth / 2, 0, pane.maxX);
  }

  /**
   * After a victory in the shown chapter: the boss falls, and the player's figure runs to the next stage. The path
   * scrolls with it.
   */
  runOn(wonStage: number, onArrival: Callback): void {
    const { area } = this;
    const { nextStage } = this.run;
    this.standAt(wonStage, { scrolls: true });
    const indexInChapter = numberInChapter(wonStage) - 1;
    const item = area.getChild('lst_city').rowAt(indexInChapter) as StageItem | null;
    if (item) this.figureAt(item.getChild('lod_boss')).playAni(UNIT_BEHAVIOR_DEAD, DIR_BOTTOM_LEFT);

    const model = area.getChild('com_model');
    const { x, y } = positionOf(nextStage);
    const direction = isUpperStage(nextStage) ? DIR_UP_RIGHT : DIR_BOTTOM_RIGHT;
    const [onEnd, showsLastFrame, isRepeated] = [null, false, true];
    const figure = this.aryHeroAni.get(model.getChild('lod_headTitle'));
    figure?.playAni(UNIT_BEHAVIOR_RUN, direction, onEnd, showsLastFrame, isRepeated);
    Tween.to(area.scrollPane, { posX: this.scrollPositionFor(x) }, WALK_MS);
    Tween.to(model, { x, y }, WALK_MS, undefined, onArrival);
  }

  stop(): void {
    Tween.clearAll(this.area.getChild('com_model'));
    Tween.clearAll(this.area.scrollPane);
  }

  /** Whether the player's figure is left (-1) or right (1) of the visible part of the path, or in it (0). */
  get sideOfPlayer(): -1 | 0 | 1 {
    const { posX: leftEdge, viewWidth } = this.area.scrollPane!;
    const { x } = this.area.getChild('com_model');
    if (x < leftEdge) return -1;
    return x > leftEdge + viewWidth ? 1 : 0;
  }

  /** The animated figure in a component. Created when it is first needed. */
  private figureAt(holder: UiObject): GameAniBase {
    let figure = this.aryHeroAni.get(holder);
    if (!figure) {
      figure = holder.node.addChild(new GameAniBase());
      figure.scale.set(FIGURE_SCALE);
      this.aryHeroAni.set(holder, figure);
    }
    return figure;
  }

  removeFigures(): void {
    for (const figure of this.aryHeroAni.values()) figure.destroy();
    this.aryHeroAni.clear();
  }
}
