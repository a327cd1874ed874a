import { trialNews } from '../activity/gloryTexts';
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

/**
 * The bubble beside the scene buttons. When the player has done nothing for a while, it suggests something to do. News
 * about the privilege card are shown at once.
 *
 * `updateEachSecond` decides when a bubble appears. `playBubbleTransition` chooses the bubble and plays its animation,
 * whose end calls `playBubbleTransition` again: so several suggestions alternate, until the player opens a panel or
 * taps the bubble.
 */
export class SceneBubble {
  /** Id of the shown bubble, or `NO_BUBBLE`. */
  private m_nBubbleID = NO_BUBBLE;
  /** Ids of the suggestions that alternate in the bubble. Empty while the bubble shows news or a crusade. */
  private m_aryBubbleID: number[] = [];
  /** Seconds since the last bubble disappeared. While news is shown, the seconds continue to count. */
  private m_nBubbleTime = 0;
  /** Whether the player has tapped a bubble. Then no other one appears until `allowNext` is called. */
  private m_isPauseBubble = false;

  constructor(private readonly view: UiOf<'MainInterface/MainInterface_UnderUi'>) {
    view.getChild('lab_menud_tip').onClick(this, this.onClickBubble);
  }

  get isAboutCrusade(): boolean {
    return this.m_nBubbleID === BUBBLE_ID_TF_ING;
  }

  /** Whether there are unread news about the privilege card. */
  private get hasNews(): boolean {
    return ActivityPrivilegeLogic.inst.m_data.isShowBubble;
  }

  /** Shows a bubble when the player has been idle long enough, and hides the bubble when he is busy again. */
  updateEachSecond(): void {
    const { hasNews } = this;
    const areBubblesUnlocked = hasNews || FunctionManage.inst.IsOpen(FunctionManageIdx.SCREEN_SWITCH_BUBBBLE);
    if (this.m_isPauseBubble || !areBubblesUnlocked) return;

    const isWindowOpen = ManageBasis.PanelManage.IsNoMainUIShow();
    const isPlayerBusy = isWindowOpen || SysGameConfig.GUIDE_ONGOING;
    if (isPlayerBusy) {
      this.stopBubbleTransition();
    } else if (!this.isShown) {
      // Until a bubble appears, `m_nBubbleTime` counts the idle seconds. Then it counts how long the news is shown.
      this.m_nBubbleTime++;
      if (hasNews || this.m_nBubbleTime >= numberSetting(IDLE_SECONDS_SETTING)) this.playBubbleTransition();
    } else if (this.m_nBubbleID === BUBBLE_ID_PRIVILEGE) {
      this.m_nBubbleTime++;
      if (this.m_nBubbleTime < READ_SECONDS) return;
      // Otherwise the news would appear again in each scene.
      ActivityPrivilegeLogic.inst.m_data.markNewsRead();
      this.stopBubbleTransition();
    }
  }

  private get isShown(): boolean {
    return this.view.getController('c_bubble').selectedIndex === 1;
  }

  /** Shows the next bubble, or hides the bubble if there is nothing to say. */
  private playBubbleTransition(): void {
    this.m_nBubbleID = this.randomBubbleID();
    const hasBubble = this.m_nBubbleID >= 0;
    this.view.setPage('c_bubble', hasBubble);
    if (!hasBubble) return;

    const bubble = this.view.getChild('lab_menud_tip');
    bubble.getChild('title').text = bubbleText(this.m_nBubbleID);
    bubble.alpha = 1;
    // A single suggestion stays without an animation. Several ones alternate. News and a crusade appear again and again.
    const isOnlySuggestion = this.m_aryBubbleID.length === 1;
    if (!isOnlySuggestion) this.view.getTransition('ani_bubble').play(Callback.of(this, this.onPlayBubbleEnd));
  }

  private onPlayBubbleEnd(): void {
    if (this.isShown) this.playBubbleTransition();
  }

  /**
   * Chooses the next bubble: news, a running crusade, or at random one of the useful suggestions for the current scene,
   * which are stored in `m_aryBubbleID`. Returns `NO_BUBBLE` if there is nothing to suggest.
   */
  private randomBubbleID(): number {
    const scene = ManageBasis.SceneManage.CurrSceneID;
    this.m_aryBubbleID = [];
    if ((scene === HOME || scene === WMAP) && this.hasNews) return BUBBLE_ID_PRIVILEGE;
    if (scene === HOME && LegionLogic.getTFShowBubbleState() === CRUSADE_FIGHTS) return BUBBLE_ID_TF_ING;

    const ids = suggestionsIn(scene);
    this.m_aryBubbleID = ids;
    const index = Math.round(Math.random() * (ids.length - 1));
    // Take a neighbour instead of showing the same suggestion twice in a row.
    const isRepeated = ids.length > 1 && ids[index] === this.m_nBubbleID;
    const id = isRepeated ? (ids[index - 1] ?? ids[index + 1]) : ids[index];
    return id ?? NO_BUBBLE;
  }

  private onClickBubble(): void {
    if (this.m_nBubbleID === BUBBLE_ID_PRIVILEGE) openPanel(PanelManageIdx.ACTIVITY_PRIVILEGE_MB);
    this.m_isPauseBubble = true;
    this.stopBubbleTransition();
  }

  stopBubbleTransition(): void {
    this.m_nBubbleID = NO_BUBBLE;
    this.m_nBubbleTime = 0;
    this.view.setPage('c_bubble', false);
    this.view.getTransition('ani_bubble').stop(false, false);
  }

  /** Called when the player has opened a panel or changed the scene: allows the next bubble after a tap on one. */
  allowNext(): void {
    this.m_isPauseBubble = false;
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
  if (id === BUBBLE_ID_PRIVILEGE) return trialNews();
  return TemplateReader.getTemplateById(TemplateReader.BUBBLE, id)?.describe ?? '';
}
