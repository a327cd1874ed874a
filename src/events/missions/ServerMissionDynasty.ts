import { ActivityLogic } from '../../activity/ActivityLogic';
import { ActivityDefineType } from '../../core/ActivityDefineType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { showHeroPortrait } from '../../core/heroPortrait';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { DynastyLogic } from '../../court/DynastyLogic';
import { MinisterLogic } from '../../court/MinisterLogic';
import { benefitsOf } from '../../court/palace/posts';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Page } from '../../ui/framework/Page';
import { ServerMissionLogic } from '../ServerMissionLogic';
import { ChapterBlocks } from './ChapterBlocks';

const KING = 1;
const POSTS = [1, 2, 3, 4, 5] as const;
const MISSIONS = 1;
/** Hero who is shown on the throne while there is no king. */
const EMPTY_THRONE_HERO = 2001;
const LAST_WINNER_TEXT = 108420;
const NO_WINNER_TEXT = 108465;
const FINAL = 2;

export enum Throne {
  WAITS,
  WAR_NEAR,
  WAR,
  HELD,
  NOT_YET,
  NO_LEGIONS,
  ONE_LEGION,
}

/** Whether there is a king, or when the next war for the throne takes place. */
function throneState(now = CharData.time): Throne {
  const { inst } = DynastyLogic;
  const { aryGroup } = inst.m_data;
  const activity = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.DYNASTY);
  if (!activity) {
    if (!ServerMissionLogic.inst.isCounterattackOver()) return Throne.NOT_YET;
    return ministerOf(KING)?.playerUID ? Throne.HELD : Throne.WAITS;
  }
  if (!aryGroup.length) return Throne.NO_LEGIONS;
  if (aryGroup.length === 1 && aryGroup[0].length === 1) return Throne.ONE_LEGION;
  if (!ActivityLogic.inst.isStart(activity.activityId, true)) return Throne.WAR_NEAR;
  return inst.m_data.getCurState() === FINAL && now > inst.getEndTime() ? Throne.HELD : Throne.WAR;
}

const ministerOf = (post: number) => MinisterLogic.inst.getMinisterDataByMinisterID(post);

/**
 * Page of the throne and its ministers: the page of the last chapter, which is still shown after all chapters have
 * ended.
 */
export class ServerMissionDynasty extends Page<'Rise/Rise_King'> {
  private readonly blocks: ChapterBlocks;
  private state = Throne.NOT_YET;

  constructor(chapter = 5) {
    super('Rise/Rise_King');
    const { view } = this;
    this.blocks = new ChapterBlocks(view, chapter);
    view.getChild('btn_add').onClick(this, this.onButton);
    showTitle(view.getChild('com_frame'), KING);
    for (const post of POSTS) {
      const place = view.getChild(`com_headframe${post}`);
      const gains = benefitsOf(post);
      const list = place.getChild('lst_prop');
      list.setRenderer(this, (index: number, row: UiOf<'Rise/post.lst_prop_item'>) => {
        row.getChild('title').text = gains[index];
      });
      list.numItems = gains.length;
      showTitle(place.getChild('com_frame'), post);
    }
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.update();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.countDown);
    for (const type of [
      GameEventType.TASK_UPDATE,
      GameEventType.MINISTER_LOGIC_UPDATE,
      GameEventType.DYNASTY_LOGIC_UPDATE,
    ])
      GameEventManager.on(type, this, this.update);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.blocks.clear();
  }

  private update(): void {
    const { view, blocks } = this;
    blocks.draw(MISSIONS);
    view.setPage('c_style', ServerMissionLogic.inst.isFirstRound() ? 0 : 1);
    this.drawState();
    const king = ministerOf(KING);
    view.getChild('text_player').text = nameOf(KING);
    const hero = king?.playerUID ? Number(king.playerHeadInfo.split(':')[0]) : EMPTY_THRONE_HERO;
    showHeroPortrait(view.getChild('lod_hero'), null, hero, true, true);
    const last = DynastyLogic.inst.m_data.getLastLegion();
    view.getChild('n31').text = last
      ? TemplateReader.getLanguageById2(LAST_WINNER_TEXT, last.strName)
      : TemplateReader.getLanguageById(NO_WINNER_TEXT);
    for (const post of POSTS)
      if (ministerOf(post)) view.getChild(`com_headframe${post}`).getChild('text_tips2').text = nameOf(post);
    this.countDown();
  }

  private drawState(): void {
    const { view } = this;
    this.state = throneState();
    view.setPage('c_state', this.state);
    const isWar = this.state === Throne.WAR;
    view.getChild('btn_add').setPage('ani', isWar);
    const activity = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.DYNASTY);
    const { inst } = DynastyLogic;
    view.getChild('text_tips').visible =
      isWar &&
      ActivityLogic.inst.isStart(activity!.activityId) &&
      inst.getStarTime() <= CharData.time &&
      CharData.time < inst.getEndTime();
  }

  private countDown(): void {
    if (throneState() !== this.state) this.drawState();
    const { inst } = DynastyLogic;
    const goal = this.state === Throne.WAITS ? inst.m_data.nNextStarTime : inst.getStarTime();
    if (this.state === Throne.WAITS || this.state === Throne.WAR_NEAR)
      this.view.getChild('text_time').text = ComFunConfig.frameTime(Math.max(0, Math.floor(goal - CharData.time)));
    this.blocks.redrawMissions();
  }

  /** Opens the ranking of the legions or, around a war, the page of that war. */
  private onButton(): void {
    const { inst } = FunctionManage;
    if (this.state === Throne.WAITS || this.state === Throne.NOT_YET) {
      if (inst.IsOpenAndPrompt(FunctionManageIdx.ALL_RANK)) openPanel(PanelManageIdx.TOTAL_RANK, { tab: 2, idx: 3 });
    } else if (this.state === Throne.WAR_NEAR || this.state === Throne.WAR) {
      if (!inst.IsOpenAndPrompt(FunctionManageIdx.DYNASTY_HEGMONY)) return;
      // If the window stayed open, it would announce the war again when the player returns.
      if (this.state === Throne.WAR) ManageBasis.PanelManage.hideAllNoMainUI();
      openPanel(PanelManageIdx.AC_EVENT, { tab: 3 });
    }
  }
}

function showTitle(place: UiComponent, post: number): void {
  PlayerHeadFrameLogic.updateFrameUI(place, TemplateReader.getHeadFrameTemplateByMinisterID(post)?.id ?? 0);
}

function nameOf(post: number): string {
  const minister = ministerOf(post);
  return minister?.playerUID ? minister.playerName : TemplateReader.getLanguageById(Text.NONE_YET);
}
