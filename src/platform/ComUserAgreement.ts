import type { ComPublicData } from '../core/ComPublicData';
import { hostPage } from '../core/hostPage';
import { PlatformType } from '../core/PlatformType';
import { SceneType } from '../core/SceneType';
import { ManageBasis } from '../core/ManageBasis';
import { Callback } from '../engine/Callback';
import { loader } from '../engine/Loader';
import { timer } from '../engine/Timers';
import type { UiLabel } from '../engine/ui/UiLabel';
import { QF_Window } from '../ui/framework/QF_Window';
import { QF_SdkProcess } from './QF_SdkProcess';

/**
 * Privacy, user agreement, rules for children, partners. Links in the login's sentence about the agreement name a text by
 * its position here.
 */
const FILES = ['gua/ys_', 'gua/gua_', 'gua/child_', 'gua/third_'];
const TEXTS = ['lbl_tips1', 'lbl_tips2', 'lbl_tips3', 'lbl_tips4'] as const;
/**
 * Number of the distribution channel of the official Brelin build, which always uses its own texts, even if the host
 * page sets others.
 */
const OFFICIAL_CHANNEL = '10101';
/** A text counts as read when at most this many pixels remain below the visible part. */
const NEAR_END = 10;

/**
 * Privacy, user agreement and other texts of a distribution channel (platform that offers the game). Closing the window
 * accepts them.
 */
export class ComUserAgreement extends QF_Window<'NewLogin/Com_Tips'> {
  constructor() {
    super('NewLogin/Com_Tips');
    this.setMaskClick(false);
    const accept = this.view.getChild('btn_ok');
    accept.onClick(this, this.closeInterface);
    // On a web page `btn_retract` is never shown, so "Accept" moves to the middle.
    if (!QF_SdkProcess.inst.isInApp) accept.x = (this.view.width - accept.width) / 2;
    this.view.getChild('btn_close').onClick(this, this.closeInterface);
    const retract = this.view.getChild('btn_retract');
    retract.onClick(this, this.retract);
    // `showRetract` shows the button once the texts are loaded and read.
    retract.visible = false;
    this.view.getController('c_state').on('change', this, this.showRetract);
    for (const name of TEXTS) this.view.getChild(name).scrollPane?.on('scroll', this, this.showRetract);
  }

  /** Loads and shows the texts; on one platform four, otherwise two. `record.tab` is the number of the first one to show. */
  override onDisplay(record?: ComPublicData | null): boolean {
    super.onDisplay(record);
    const hasFourTexts = String(hostPage.testchannel) === PlatformType.Brelin_Android;
    this.loadAgreements(hasFourTexts ? FILES : FILES.slice(0, 2));
    this.view.setPage('c_channel', hasFourTexts);
    const firstTab = Number(record?.tab) > 0 ? record!.tab : 0;
    this.view.setPage('c_state', firstTab);
    const isLoggedIn = ManageBasis.SceneManage.CurrSceneID !== SceneType.LOGIN;
    this.view.setPage('c_type', isLoggedIn);
    return true;
  }

  /** Loads the texts of the distribution channel. If one is missing, the general text is loaded and shown in its place. */
  private loadAgreements(files: readonly string[]): void {
    setAddresses(files.length);
    const channelUrls = files.map((_, i) => String(hostPage[`guaurl${i + 1}`]));
    const generalUrls = files.map((file) => `${file}.txt`);
    loadTexts(channelUrls, (areComplete) => {
      if (areComplete) this.fill(channelUrls);
      else loadTexts(generalUrls, () => this.fill(channelUrls, generalUrls));
    });
  }

  /** Shows the channel's texts, or those from `generalUrls` where the channel has none. */
  private fill(channelUrls: readonly string[], generalUrls: readonly string[] = []): void {
    if (this.isDisposed) return;
    channelUrls.forEach((url, i) => (this.label(i).title = loader.get(url) ?? loader.get(generalUrls[i] ?? '') ?? ''));
    // Waits two frames, because `showRetract` needs the height of the texts after their layout.
    timer.frameOnce(2, this, this.showRetract);
  }

  private label(index: number): UiLabel {
    return this.view.getChild(TEXTS[index]);
  }

  /** Shows "Withdraw consent" once the text is read to its end. Only apps can save the withdrawal. */
  private showRetract(): void {
    const pane = this.label(this.view.getController('c_state').selectedIndex).scrollPane;
    const isRead = !pane || (pane.contentHeight > 0 && pane.posY + pane.viewHeight >= pane.contentHeight - NEAR_END);
    this.view.getChild('btn_retract').visible = isRead && QF_SdkProcess.inst.isInApp;
  }

  private retract(): void {
    QF_SdkProcess.inst.JsCommon('cleanPri', {});
  }
}

/**
 * Sets the addresses of the channel's texts in the host page (`guaurl1` and so on) where it has none. The official build
 * replaces all addresses.
 */
function setAddresses(count: number): void {
  const isOfficial = QF_SdkProcess.inst.channel === OFFICIAL_CHANNEL;
  const channel = isOfficial ? OFFICIAL_CHANNEL : (hostPage.testchannel ?? '');
  FILES.forEach((file, i) => {
    const name = `guaurl${i + 1}` as const;
    const isMissing = i < count && !hostPage[name];
    if (isOfficial || isMissing) hostPage[name] = `${file}${channel}.txt`;
  });
}

/** Loads text files. `done` receives false if one of them could not be loaded. */
function loadTexts(urls: readonly string[], done: (success: boolean) => void): void {
  loader.load(
    urls.map((url) => ({ url, type: 'text' })),
    Callback.of(null, done),
  );
}
