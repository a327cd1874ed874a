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
import { KING } from '../../court/powerRules';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { EventTab } from '../../core/panelTabs';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Page } from '../../ui/framework/Page';
import { ServerMissionLogic } from '../ServerMissionLogic';
import { ChapterBlocks } from './ChapterBlocks';
import { Throne, isFightOn, throneState } from './throneState';

// The last chapter of the server missions is about the throne. Legions fight for it in a war, and the leader of the
// winners becomes king. This page shows the king and his ministers, when the next war takes place, and the mission of
// the chapter. It is still shown after all chapters have ended.
//
// `throneState` decides what the page shows. `countDown` runs every second and notices when this state changes.

const POSTS = [1, 2, 3, 4, 5] as const;
/** Number of missions that the page has room for. */
const MISSIONS = 1;
/** Hero who is shown on the throne while there is no king. */
const EMPTY_THRONE_HERO = 2001;
/** Opens the rankings on the legions with the most cities. */
const RANKING_BY_CITIES = { tab: 2, idx: 3 };
const LAST_WINNER_TEXT = 108420;
const NO_WINNER_TEXT = 108465;

/** Page of the throne and its ministers. */
export class ServerMissionDynasty extends Page<'Rise/Rise_King'> {
  private readonly blocks: ChapterBlocks;
  /** The shown state of the throne. Only `drawState` sets it. */
  private state = Throne.NOT_YET;

  constructor(chapter = 5) {
    super('Rise/Rise_King');
    const { view } = this;
    this.blocks = new ChapterBlocks(view, chapter);
    view.getChild('btn_add').onClick(this, this.onButton);
    showTitle(view.getChild('com_frame'), KING);
    for (const post of POSTS) {
      const postView = view.getChild(`com_headframe${post}`);
      const benefits = benefitsOf(post);
      const list = postView.getChild('lst_prop');
      list.setRenderer(this, (index: number, row: UiOf<'Rise/post.lst_prop_item'>) => {
        row.getChild('title').text = benefits[index];
      });
      list.numItems = benefits.length;
      showTitle(postView.getChild('com_frame'), post);
    }
  }

  /** Shows the king, his ministers and the state of the throne, and the missions of the chapter. */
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

  /** Shows the king and his ministers, the state of the throne, who won the last war, and the chapter's mission. */
  private update(): void {
    const { view, blocks } = this;
    blocks.draw(MISSIONS);
    // The chapters and their missions end with the first reset of the world.
    view.setPage('c_style', !ServerMissionLogic.inst.isFirstRound());
    this.drawState();

    // `playerHeadInfo` begins with the id of the hero whom the king has chosen as his portrait, "hero:frame".
    const king = ministerOf(KING);
    const hero = king?.playerUID ? Number(king.playerHeadInfo.split(':')[0]) : EMPTY_THRONE_HERO;
    showHeroPortrait(view.getChild('lod_hero'), null, hero, { selection: true });
    view.getChild('text_player').text = nameOf(KING);
    const lastWinner = DynastyLogic.inst.m_data.getLastLegion();
    view.getChild('n31').text = lastWinner
      ? TemplateReader.getLanguageById2(LAST_WINNER_TEXT, lastWinner.strName)
      : TemplateReader.getLanguageById(NO_WINNER_TEXT);
    for (const post of POSTS)
      if (ministerOf(post)) view.getChild(`com_headframe${post}`).getChild('text_tips2').text = nameOf(post);
    this.countDown();
  }

  /** Shows the state of the throne, with a note during the hours in which the war is fought. */
  private drawState(): void {
    const { view } = this;
    this.state = throneState();
    view.setPage('c_state', this.state);
    const isWar = this.state === Throne.WAR;
    view.getChild('btn_add').setPage('ani', isWar);
    view.getChild('text_tips').visible = isWar && isFightOn();
  }

  /** Called every second: shows the time until the next war for the throne, and redraws the state when it changes. */
  private countDown(): void {
    if (throneState() !== this.state) this.drawState();
    if (this.state === Throne.VACANT) this.showTimeUntil(DynastyLogic.inst.m_data.nNextStarTime);
    // As soon as the war is announced, `getStarTime` returns the time of its first battles.
    if (this.state === Throne.WAR_NEAR) this.showTimeUntil(DynastyLogic.inst.getStarTime());
    this.blocks.redrawMissions();
  }

  private showTimeUntil(warStart: number): void {
    const secondsLeft = Math.max(0, Math.floor(warStart - CharData.time));
    this.view.getChild('text_time').text = ComFunConfig.frameTime(secondsLeft);
  }

  /** Opens the ranking of the legions or, around a war, the page of that war. */
  private onButton(): void {
    const { state } = this;
    const functions = FunctionManage.inst;
    if (state === Throne.VACANT || state === Throne.NOT_YET) {
      if (functions.IsOpenAndPrompt(FunctionManageIdx.ALL_RANK))
        openPanel(PanelManageIdx.TOTAL_RANK, RANKING_BY_CITIES);
    } else if (state === Throne.WAR_NEAR || state === Throne.WAR) {
      if (!functions.IsOpenAndPrompt(FunctionManageIdx.DYNASTY_HEGMONY)) return;
      // If the window stayed open, it would announce the war again when the player returns.
      if (state === Throne.WAR) ManageBasis.PanelManage.hideAllNoMainUI();
      openPanel(PanelManageIdx.AC_EVENT, { tab: EventTab.KING_WAR });
    }
  }

  override onHide(): void {
    super.onHide();
    this.blocks.clear();
  }
}

/** Shows the head frame that the holder of a post wears. */
function showTitle(place: UiComponent, post: number): void {
  PlayerHeadFrameLogic.updateFrameUI(place, TemplateReader.getHeadFrameTemplateByMinisterID(post)?.id ?? 0);
}

function nameOf(post: number): string {
  const minister = ministerOf(post);
  return minister?.playerUID ? minister.playerName : TemplateReader.getLanguageById(Text.NONE_YET);
}

const ministerOf = (post: number) => MinisterLogic.inst.getMinisterDataByMinisterID(post);
