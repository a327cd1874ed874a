import type { ComPublicData } from '../../core/ComPublicData';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { PointerInfo } from '../../engine/Input';
import { stage } from '../../engine/Stage';
import type { UiButton } from '../../engine/ui/UiButton';
import type { UiComponent } from '../../engine/ui/UiComponent';
import type { UiLoader } from '../../engine/ui/UiLoader';
import type { UiObject } from '../../engine/ui/UiObject';
import { UiPackage } from '../../engine/ui/UiPackage';
import type { UiText } from '../../engine/ui/UiText';
import { ComponentBasis, type FrameHolder } from './ComponentBasis';
import { QF_SoundManager } from './QF_SoundManager';
import { type PanelTitle, showTitle } from './QF_Window';
import type { AnyComponent, ComponentName } from '../../engine/ui/UiShapes';

const OPEN_SOUND = 101;
const CLOSE_SOUND = 104;
const TITLE_BAR_HEIGHT = 64;

/** A screen that covers the whole stage. The panel manager hides what lies below it. */
export class QF_Dialog<out K extends ComponentName = AnyComponent> extends ComponentBasis<K> {
  override readonly isFullScreen: boolean = true;

  m_btnBack: UiButton | null = null;
  no_notch = false;
  /**
   * Whether the content fills the full height of a stage that is taller than the design. Otherwise bars stay free above
   * and below.
   */
  no_bars = false;
  fit_mode: 'auto' | 'height' | 'width' = 'auto';
  m_comBg: UiComponent | null = null;
  m_bgdialog: UiComponent | null = null;
  m_strTitle: UiText | null = null;
  m_bg: UiLoader | null = null;
  m_lodTitle: UiLoader | null = null;
  btnClos: UiButton | null = null;
  m_btnHelp: UiButton | null = null;
  leftNotchOffset = 0;
  rightNotchOffset = 0;
  private screenPicture: UiObject | null = null;
  /** Children of the content that lie in the title bar of the frame, with their distance from the top of the frame. */
  private readonly titleBarChildren = new Map<UiObject, number>();

  /** `component`: address of the screen's content in the UI packages, 'Package/Component'. */
  constructor(component?: K, { withBg = false } = {}) {
    super();
    this.opaque = true;
    if (withBg) {
      this.m_comBg = UiPackage.createComponent('Common/DialogMask');
      if (this.m_comBg) {
        this.m_comBg.alpha = 1;
        this.m_comBg.name = 'm_comBg';
        this.addChild(this.m_comBg);
      }
    }
    const content = component ? UiPackage.createComponent(component) : null;
    if (content) this.initContent(content, component!.replace('/', ':'));
    this.resize();
  }

  private initContent(content: UiComponent<K>, name: string): void {
    this.m_comBase = content;
    content.setPivot(0, 0, true);
    content.name = name;
    this.addChild(content);
    const frame = (content.findChild('com_window') ?? content.findChild('com_dialog')) as UiComponent | null;
    this.m_bgdialog = frame;
    if (frame?.name === 'com_dialog')
      for (const child of content.children)
        if (child.y + child.height < TITLE_BAR_HEIGHT) this.titleBarChildren.set(child, child.y);
    const small = this.smallGame;
    if (frame) {
      this.m_strTitle = frame.findChild('title') as UiText | null;
      this.m_bg = frame.findChild('lod_bg') as UiLoader | null;
      if (this.m_bg) this.m_bg.url = ResConfig.getDialogBg(frame.data ?? undefined);
      this.m_lodTitle = frame.findChild('icon') as UiLoader | null;
      frame.setPage('c_zw', small);
      this.btnClos = (small ? frame.findChild('btn_close_2') : null) ?? frame.findChild('btn_close');
      this.btnClos?.onClick(this, this.closeInterfaceAndRestore);
      this.m_btnHelp = frame.findChild('btn_help');
      if (this.m_btnHelp) {
        const hasHelp = this.onClickHelp !== QF_Dialog.prototype.onClickHelp;
        this.m_btnHelp.visible = hasHelp && !SysGameConfig.NOSHOWPAYFLAG;
        this.m_btnHelp.onClick(this, () => this.onClickHelp());
      }
    }
    (content.findChild('btn_recommendHero') as UiButton | null)?.onClick(this, this.onClickRecommend);
    content.setPage('c_zw', small);
    const close = small ? (content.findChild('btn_close_2') as UiButton | null) : null;
    if (close) (this.btnClos = close).onClick(this, this.closeInterfaceAndRestore);
    this.addResCom(content);
  }

  setTitle(title: PanelTitle): void {
    showTitle(title, this.m_strTitle, this.m_lodTitle);
  }

  set bgVisible(value: boolean) {
    if (this.m_bg) this.m_bg.visible = value;
  }

  /** Keeps the content clear of the notch of the device; the frame also covers that area. */
  resize(): void {
    const width = stage.width || 1;
    const height = stage.height || 1;
    this.setSize(width, height);
    this.leftNotchOffset = this.no_notch ? 0 : SysGameConfig.NotchLeft;
    this.rightNotchOffset = this.no_notch ? 0 : SysGameConfig.NotchRight;
    const notchLeft = this.leftNotchOffset;
    const notchRight = this.rightNotchOffset;
    const content = this.m_comBase;
    const byHeight = height / stage.designHeight;
    const byWidth = width / stage.designWidth;
    if (content) {
      const scale =
        (this.fit_mode === 'auto' ? Math.min(byHeight, byWidth) : this.fit_mode === 'height' ? byHeight : byWidth) ||
        0.01;
      content.setScale(scale, scale);
      content.width = (width - notchLeft - notchRight) / scale;
      if (this.no_bars) content.height = height / scale;
      const y = byWidth < byHeight ? height / 2 - (content.height * scale) / 2 : 0;
      content.setXY(notchLeft, y);
      const frame = this.m_bgdialog;
      if (frame) {
        const tall = byWidth < byHeight;
        frame.setSize(
          content.width + (notchLeft + notchRight) / scale,
          tall ? stage.designHeight * (byHeight / byWidth) : stage.designHeight,
        );
        frame.setXY(-notchLeft / scale, tall ? -y / scale : 0);
        for (const [child, place] of this.titleBarChildren) child.y = frame.y + place;
      }
    }
    const guide = (content as FrameHolder | undefined)?.ObjtargetCom;
    if (guide?.TweenCompleted && guide.parent) guide.setXY(guide.parent.width / 2, guide.parent.height / 2);
    this.m_comBg?.setSize(width, height);
    if (this.screenPicture) this.otherBgFix('exactfit', this.screenPicture);
  }

  onClickUp(info: PointerInfo): void {
    info.stop();
  }

  onClickDown(info: PointerInfo): void {
    info.stop();
  }

  /** Opens the help text. The help button is visible only in subclasses that override this method. */
  onClickHelp(): void {}

  onClickRecommend(): void {
    const aryHero = TemplateReader.getTemplateByTextField(TemplateReader.LINEUPRECOMMEND, 'panelid', this.panelID);
    if (!aryHero.length) return;
    openPanel(PanelManageIdx.RECOMMEND_WND, { type: this.panelID, aryHero });
  }

  hideBg(): void {
    if (this.m_comBg) this.m_comBg.visible = false;
  }

  /**
   * Returns [scaleX, scaleY, x, y] for a picture inside a scaled content, so that the picture fills the stage.
   * 'fixedauto' keeps the picture's proportions, 'exactfit' does not.
   */
  static getBgFixParams(
    mode: string,
    scale: number,
    width: number,
    height: number,
    stageWidth: number,
    stageHeight: number,
    offsetX: number,
    offsetY: number,
  ): [number, number, number, number] {
    const byWidth = stageWidth / width / scale;
    const byHeight = stageHeight / height / scale;
    if (mode === 'exactfit') return [byWidth, byHeight, -offsetX / scale, -offsetY / scale];
    if (mode !== 'fixedauto') return [1, 1, 0, 0];
    if (width / height >= stageWidth / stageHeight) {
      return [byHeight, byHeight, ((stageWidth - width * byHeight * scale) / 2 - offsetX) / scale, -offsetY / scale];
    }
    return [byWidth, byWidth, -offsetX / scale, ((stageHeight - height * byWidth * scale) / 2 - offsetY) / scale];
  }

  /** Stretches the picture over the whole screen, now and after each resize. */
  protected coverScreen(picture: UiObject): void {
    this.screenPicture = picture;
    this.otherBgFix('exactfit', picture);
  }

  /** Stretches the picture over the whole screen and extends the content to the full height. */
  protected fillScreen(picture: UiObject): void {
    this.no_bars = true;
    this.coverScreen(picture);
  }

  otherBgFix(mode: string, picture: UiObject): void {
    const content = this.m_comBase;
    const [sx, sy, x, y] = QF_Dialog.getBgFixParams(
      mode,
      content.scaleX,
      picture.width,
      picture.height,
      stage.width,
      stage.height,
      content.x,
      content.y,
    );
    picture.setScale(sx, sy);
    picture.setXY(x, y);
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    stage.on('resize', this, this.resize);
    this.resize();
    return true;
  }

  override DisplaySuccess(): void {
    super.DisplaySuccess();
    QF_SoundManager.playOtherSound(OPEN_SOUND, this.panelID);
  }

  override onHide(): void {
    super.onHide();
    this.removeRes();
    if (this.parent) QF_SoundManager.playOtherSound(CLOSE_SOUND, this.panelID);
  }

  override onDestroy(): void {
    super.onDestroy();
    this.removeRes();
  }

  /** Overridden by panels with their own resource bar. */
  addRes(_resource: unknown): void {}

  removeRes(): void {}
}
