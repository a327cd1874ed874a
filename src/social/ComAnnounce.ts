import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SceneType } from '../core/SceneType';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { Ease } from '../engine/Ease';
import { stage } from '../engine/Stage';
import { timer } from '../engine/Timers';
import { Tween } from '../engine/Tween';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { QF_Window } from '../ui/framework/QF_Window';

interface Announcement {
  noticeID: number;
  noticeParam: string;
  aryTextParam: (string | number)[];
}

const TOP_Y = 47;
const STOP_X = 70;
const MS_AT_STOP = 3000;
/** Speeds of slow and fast announcements, in pixels per second. */
const SLOW = 75;
const FAST = 1000;
const ANNOUNCEMENT_SOUND = 118;

/**
 * Announcements that move across the top of the screen, one after the other.
 *
 * `addNotice` adds an announcement to the queue, and opens the panel if necessary. `update` shows the first one. When
 * it has left the screen, `finish` removes it and shows the next. After the last one the panel closes.
 */
export class ComAnnounce extends QF_Window<'MainInterface/Com_Announce'> {
  /** Announcements to show. While `running` is true, the first one is on the screen. */
  private m_aryQueue: { text: string; fast: boolean }[] = [];
  private running = false;
  private readonly textDes = this.view.getChild('textDes');

  constructor() {
    super('MainInterface/Com_Announce');
    this.removeMask();
    this.view.setPivot(0.5, 0, true);
    this.view.touchable = false;
    this.resize();
  }

  /** Shows an announcement after those that wait already. Not during the login, and not during a quiz. */
  static addNotice({ noticeID, aryTextParam }: Announcement): void {
    const { PanelManage, SceneManage } = ManageBasis;
    if (SceneManage.CurrSceneID === SceneType.LOGIN || PanelManage.IsPanelShow(PanelManageIdx.ACTIVITY_QA)) return;
    const row: RowOf<typeof TemplateReader.NOTICE> | undefined = TemplateReader.getTemplateById(
      TemplateReader.NOTICE,
      noticeID,
    );
    if (!row) {
      console.error(`ComNotice Error!!! id:${noticeID}`);
      PanelManage.hidePanel(PanelManageIdx.COMMON_ANNOUNCE);
      return;
    }
    // `openlv` is "fun:id" for announcements that only players with an unlocked function see.
    const [conditionKind, value] = row.openlv.split(':');
    if (conditionKind === 'fun' && !FunctionManage.inst.IsOpen(Number(value))) return;
    const text = ComFunConfig.formate2(row.title, aryTextParam);
    if (!text.trim()) return;

    const notice = { text, fast: row.ani_type === 1 };
    const openedPanel = PanelManage.getPanelById(PanelManageIdx.COMMON_ANNOUNCE, false);
    if (openedPanel && PanelManage.IsPanelShow(PanelManageIdx.COMMON_ANNOUNCE)) openedPanel.append(notice);
    else
      openPanel(
        PanelManageIdx.COMMON_ANNOUNCE,
        {},
        Callback.of(null, (panel: ComAnnounce | null) => panel?.append(notice)),
      );
  }

  override onDisplay(): boolean {
    super.onDisplay();
    timer.loop(MS_AT_STOP, this, this.update);
    GameEventManager.on(GameEventType.SCENE_JUMP_ANIMATION_HIDE, this, this.clear);
    GameEventManager.on(GameEventType.SCENE_CHANGE_COMPLETE, this, () => {
      if (ManageBasis.SceneManage.CurrSceneID === SceneType.LOGIN) this.clear();
    });
    return true;
  }

  override resize(): void {
    const content = this.view;
    if (!content) return;
    const scale = Math.min(stage.width / stage.designWidth, stage.height / stage.designHeight);
    content.setScale(scale, scale);
    content.setXY(stage.width / 2, TOP_Y);
  }

  private append(notice: { text: string; fast: boolean }): void {
    this.m_aryQueue.push(notice);
    this.update();
  }

  /** Shows the next announcement, or closes the panel if none is left. Does nothing while an announcement is shown. */
  update(): void {
    if (this.running) return;
    const [notice] = this.m_aryQueue;
    if (!notice) {
      this.closeInterface();
      return;
    }

    const { textDes, view } = this;
    const flightMs = (view.width / (notice.fast ? FAST : SLOW)) * 1000;
    this.running = true;
    textDes.text = notice.text;
    textDes.x = view.width;
    Tween.clearAll(textDes);

    // The text moves in from the right, stops for a while, and then moves out to the left.
    Tween.to(textDes, { x: STOP_X }, flightMs);
    Tween.to(
      textDes,
      { x: -textDes.width },
      flightMs,
      Ease.linear,
      Callback.of(this, this.finish),
      flightMs + MS_AT_STOP,
    );
    QF_SoundManager.playOtherSound(ANNOUNCEMENT_SOUND);
  }

  /** The text of the first announcement has left the screen. */
  private finish(): void {
    this.stop();
    this.m_aryQueue.shift();
    this.update();
  }

  private stop(): void {
    Tween.clearAll(this.textDes);
    this.textDes.text = '';
    this.running = false;
  }

  private clear(): void {
    this.m_aryQueue = [];
    this.closeInterface();
  }

  override onHide(): void {
    super.onHide();
    this.stop();
  }
}
