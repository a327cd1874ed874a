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
const IDLE_SECONDS_SETTING = 100118;
/**
 * Value of `getTFShowBubbleState` while a crusade (a planned attack on a city by the player's legion) is being fought.
 */
const CRUSADE_FIGHTS = 2;
const CRUSADE_TEXT = 601865;
/** Seconds after which the news about the privilege card counts as read. */
const READ_SECONDS = 8;

/** The bubble beside the scene buttons. When the player has done nothing for a while, it suggests something to do. */
export class SceneBubble {
  /** Id of the shown bubble, -1 for none. */
  private m_nBubbleID = -1;
  private m_aryBubbleID: number[] = [];
  private m_nBubbleTime = 0;
  private m_isPauseBubble = false;

  constructor(private readonly view: UiOf<'MainInterface/MainInterface_UnderUi'>) {
    view.getChild('lab_menud_tip').onClick(this, this.onClickBubble);
  }

  get isAboutCrusade(): boolean {
    return this.m_nBubbleID === BUBBLE_ID_TF_ING;
  }

  /** Called every second: shows or hides the bubble. */
  count(): void {
    const { isShowBubble: hasNews } = ActivityPrivilegeLogic.inst.m_data;
    if (this.m_isPauseBubble || !(hasNews || FunctionManage.inst.IsOpen(FunctionManageIdx.SCREEN_SWITCH_BUBBBLE)))
      return;
    if (ManageBasis.PanelManage.IsNoMainUIShow() || SysGameConfig.GUIDE_ONGOING) {
      this.stopBubbleTransition();
    } else if (!this.isShown && (++this.m_nBubbleTime >= numberSetting(IDLE_SECONDS_SETTING) || hasNews)) {
      this.playBubbleTransition();
    } else if (this.m_nBubbleID === BUBBLE_ID_PRIVILEGE && ++this.m_nBubbleTime >= READ_SECONDS) {
      // Mark the news about the privilege card as read. Otherwise the bubble would appear again in each scene.
      ActivityPrivilegeLogic.inst.m_data.markNewsRead();
      this.stopBubbleTransition();
    }
  }

  /**
   * Called when the player has opened a panel or changed the scene: allows the next bubble. After a tap on a bubble, no
   * other bubble appears until then.
   */
  resume(): void {
    this.m_isPauseBubble = false;
  }

  stopBubbleTransition(): void {
    this.m_nBubbleID = -1;
    this.m_nBubbleTime = 0;
    this.view.setPage('c_bubble', 0);
    this.view.getTransition('ani_bubble').stop(false, false);
  }

  private get isShown(): boolean {
    return this.view.getController('c_bubble').selectedIndex === 1;
  }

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
    const kind = scene === WMAP ? 1 : scene === HOME ? 2 : 0;
    this.m_aryBubbleID = TemplateReader.getTemplateArray(TemplateReader.BUBBLE)
      .filter((row) => row.type === kind && isBubbleUseful(row.id))
      .map((row) => row.id);
    const ids = this.m_aryBubbleID;
    const index = Math.round(Math.random() * (ids.length - 1));
    this.m_nBubbleID =
      (ids.length > 1 && ids[index] === this.m_nBubbleID ? (ids[index - 1] ?? ids[index + 1]) : ids[index]) ?? -1;
  }

  private playBubbleTransition(): void {
    this.randomBubbleID();
    const id = this.m_nBubbleID;
    this.view.setPage('c_bubble', id >= 0);
    if (id < 0) return;
    const bubble = this.view.getChild('lab_menud_tip');
    bubble.getChild('title').text = textOf(id);
    bubble.alpha = 1;
    if (this.m_aryBubbleID.length !== 1)
      this.view.getTransition('ani_bubble').play(Callback.of(this, this.onPlayBubbleEnd));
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

function textOf(id: number): string {
  if (id === BUBBLE_ID_TF_ING) return TemplateReader.getLanguageById(CRUSADE_TEXT);
  if (id === BUBBLE_ID_PRIVILEGE) return ActivityPrivilegeLogic.trialNews();
  return TemplateReader.getTemplateById(TemplateReader.BUBBLE, id)?.describe ?? '';
}
