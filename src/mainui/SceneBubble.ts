import { ActivityPrivilegeLogic } from '../activity/ActivityPrivilegeLogic';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { ManageBasis } from '../core/ManageBasis';
import { numberSetting } from '../core/numberSetting';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import type { UiOf } from '../engine/ui/UiComponent';
import { LegionLogic } from '../legion/LegionLogic';
import { BUBBLE_ID_PRIVILEGE, BUBBLE_ID_TF_ING, isBubbleUseful } from './bubbles';

const { HOME, WMAP } = SceneType;
const NO_BUBBLE = -1;
const IDLE_SECONDS_SETTING = 100118;
/**
 * Value of `getTFShowBubbleState` while a crusade (a planned attack on a city by the player's legion) is being fought.
 */
const CRUSADE_FIGHTS = 2;
const CRUSADE_TEXT = 601865;
/** Seconds after which the news about the privilege card counts as read. */
const READ_SECONDS = 8;
/** Values of `type` in the bubble table, by the scene in which a suggestion is shown. */
const SUGGESTION_TYPES: Record<number, number | undefined> = { [WMAP]: 1, [HOME]: 2 };
const OTHER_SCENES = 0;

/** The bubble beside the scene buttons. When the player has done nothing for a while, it suggests something to do. */
export class SceneBubble {
  /** Id of the shown bubble, or `NO_BUBBLE`. */
  private m_nBubbleID = NO_BUBBLE;
  /** Ids of the suggestions that alternate in the bubble. */
  private m_aryBubbleID: number[] = [];
  /** Seconds since the last bubble disappeared. While news is shown, the seconds continue to count. */
  private m_nBubbleTime = 0;
  private m_isPauseBubble = false;

  constructor(private readonly view: UiOf<'MainInterface/MainInterface_UnderUi'>) {
    view.getChild('lab_menud_tip').onClick(this, this.onClickBubble);
  }

  get isAboutCrusade(): boolean {
    return this.m_nBubbleID === BUBBLE_ID_TF_ING;
  }

  /** Called every second: shows or hides the bubble. News about the privilege card is shown at once. */
  updateEachSecond(): void {
    const { isShowBubble: hasNews } = ActivityPrivilegeLogic.inst.m_data;
    const areBubblesUnlocked = hasNews || FunctionManage.inst.IsOpen(FunctionManageIdx.SCREEN_SWITCH_BUBBBLE);
    if (this.m_isPauseBubble || !areBubblesUnlocked) return;
    const isPlayerBusy = ManageBasis.PanelManage.IsNoMainUIShow() || SysGameConfig.GUIDE_ONGOING;
    if (isPlayerBusy) this.stopBubbleTransition();
    else if (this.isShown) this.countTimeOfNews();
    else this.waitForNextBubble(hasNews);
  }

  private waitForNextBubble(hasNews: boolean): void {
    this.m_nBubbleTime++;
    if (hasNews || this.m_nBubbleTime >= numberSetting(IDLE_SECONDS_SETTING)) this.playBubbleTransition();
  }

  /** News disappears after some seconds. Suggestions have no such limit. */
  private countTimeOfNews(): void {
    const isNewsShown = this.m_nBubbleID === BUBBLE_ID_PRIVILEGE;
    if (!isNewsShown) return;
    this.m_nBubbleTime++;
    if (this.m_nBubbleTime >= READ_SECONDS) this.finishNews();
  }

  /** Marks the news about the privilege card as read. Otherwise the bubble would appear again in each scene. */
  private finishNews(): void {
    ActivityPrivilegeLogic.inst.m_data.markNewsRead();
    this.stopBubbleTransition();
  }

  /**
   * Called when the player has opened a panel or changed the scene: allows the next bubble. After a tap on a bubble, no
   * other bubble appears until then.
   */
  allowNext(): void {
    this.m_isPauseBubble = false;
  }

  stopBubbleTransition(): void {
    this.m_nBubbleID = NO_BUBBLE;
    this.m_nBubbleTime = 0;
    this.view.setPage('c_bubble', false);
    this.view.getTransition('ani_bubble').stop(false, false);
  }

  private get isShown(): boolean {
    return this.view.getController('c_bubble').selectedIndex === 1;
  }

  /** Chooses the next bubble: news, a running crusade, or one of the useful suggestions for the current scene. */
  private randomBubbleID(): void {
    const scene = ManageBasis.SceneManage.CurrSceneID;
    this.m_aryBubbleID = [];
    if ((scene === HOME || scene === WMAP) && ActivityPrivilegeLogic.inst.m_data.isShowBubble) {
      this.m_nBubbleID = BUBBLE_ID_PRIVILEGE;
      return;
    }
    if (scene === HOME && LegionLogic.getTFShowBubbleState() === CRUSADE_FIGHTS) {
      this.m_nBubbleID = BUBBLE_ID_TF_ING;
      return;
    }
    this.m_aryBubbleID = suggestionsIn(scene);
    this.m_nBubbleID = this.randomSuggestion() ?? NO_BUBBLE;
  }

  /** A random suggestion, but not the same twice in a row. Undefined if there are none. */
  private randomSuggestion(): number | undefined {
    const ids = this.m_aryBubbleID;
    const index = Math.round(Math.random() * (ids.length - 1));
    const isRepeated = ids.length > 1 && ids[index] === this.m_nBubbleID;
    return isRepeated ? (ids[index - 1] ?? ids[index + 1]) : ids[index];
  }

  /** Shows the next bubble. A single suggestion stays. Several ones alternate. */
  private playBubbleTransition(): void {
    this.randomBubbleID();
    const id = this.m_nBubbleID;
    const hasBubble = id >= 0;
    this.view.setPage('c_bubble', hasBubble);
    if (!hasBubble) return;
    const bubble = this.view.getChild('lab_menud_tip');
    bubble.getChild('title').text = bubbleText(id);
    bubble.alpha = 1;
    const isOnlySuggestion = this.m_aryBubbleID.length === 1;
    if (!isOnlySuggestion) this.view.getTransition('ani_bubble').play(Callback.of(this, this.onPlayBubbleEnd));
  }

  private onPlayBubbleEnd(): void {
    if (this.isShown) this.playBubbleTransition();
  }

  private onClickBubble(): void {
    if (this.m_nBubbleID === BUBBLE_ID_PRIVILEGE) openPanel(PanelManageIdx.ACTIVITY_PRIVILEGE_MB);
    this.m_isPauseBubble = true;
    this.stopBubbleTransition();
  }
}

/** Ids of the suggestions that the player can follow now. */
function suggestionsIn(scene: number): number[] {
  const typeOfScene = SUGGESTION_TYPES[scene] ?? OTHER_SCENES;
  return TemplateReader.getTemplateArray(TemplateReader.BUBBLE)
    .filter((suggestion) => suggestion.type === typeOfScene && isBubbleUseful(suggestion.id))
    .map((suggestion) => suggestion.id);
}

function bubbleText(id: number): string {
  if (id === BUBBLE_ID_TF_ING) return TemplateReader.getLanguageById(CRUSADE_TEXT);
  if (id === BUBBLE_ID_PRIVILEGE) return ActivityPrivilegeLogic.trialNews();
  return TemplateReader.getTemplateById(TemplateReader.BUBBLE, id)?.describe ?? '';
}
