import { askHostPage, hostPage } from '../core/hostPage';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { LoginLogic } from '../net/LoginLogic';
import { report } from '../engine/report';
import { QF_SdkProcess } from '../platform/QF_SdkProcess';
import { startText } from './startText';

const MB = 1024 * 1024;

export function sizeText(bytes: number): string {
  if (bytes > 100 * MB) return `${Math.round(bytes / MB)}MB`;
  if (bytes > 10 * MB) return `${(bytes / MB).toFixed(1)}MB`;
  return bytes > MB ? `${(bytes / MB).toFixed(2)}MB` : `${(bytes / 1024).toFixed(1)}KB`;
}

/**
 * Updates the game's files before the game starts, if the host page supports updates. The host page downloads and
 * unpacks one archive for each newer version.
 */
export class ResourceUpdates {
  /** Versions from the page's list that are newer than the installed version, ascending. */
  resVerArr: number[] = [];
  private UpDataResVer = 0;

  constructor(private readonly done: () => void) {}

  UpDateByZip(): void {
    if (typeof hostPage.updateByZip !== 'function') {
      this.done();
      return;
    }
    const installed = QF_SdkProcess.inst.GetResourcesVersion();
    ResConfig.CURR_VERSION = installed;
    const offered = LoginLogic.isWhitelist() ? hostPage.resVerTest : hostPage.resVer;
    if (Array.isArray(offered) && offered.length) {
      this.resVerArr = offered.sort((a, b) => a - b);
      while (offered.length && !(offered[0] > installed)) offered.shift();
    }
    this.UpDateByZip2();
  }

  private UpDateByZip2(): void {
    const version = this.resVerArr.map(Number).find((offered) => offered > this.UpDataResVer);
    if (version === undefined) {
      this.done();
      return;
    }
    this.UpDataResVer = version;
    const url = `${hostPage.resURL}${version}.zip?v=${Math.random()}`;
    askHostPage(
      'updateByZip',
      url,
      (...progress: [string, number, number, number]) => this.onUpDateEvent(...progress),
      (path: string) => this.onUpDateEnd(path),
    );
  }

  private onUpDateEvent(state: string, loaded: number, total: number, rate: number): void {
    const place = [this.resVerArr.map(Number).indexOf(this.UpDataResVer) + 1, this.resVerArr.length];
    let text = '';
    let percent = 0;
    if (state === 'downloading') {
      percent = total > 0 ? Math.round((loaded / total) * 10000) / 100 : 0;
      text = TemplateReader.formate2(startText(4), [...place, Math.floor(rate), sizeText(loaded), sizeText(total)]);
    } else if (state === 'updating' || state === 'updateError') {
      percent = 100;
      text = TemplateReader.formate2(startText(5), place);
    }
    QF_SdkProcess.inst.ChangeFlashText(text);
    QF_SdkProcess.inst.ChangeFlashProgress(percent);
  }

  private onUpDateEnd(path: string): void {
    const version = Number(path.slice(path.lastIndexOf('/') + 1).split('.zip')[0]);
    if (version > 0) {
      QF_SdkProcess.inst.SetResourcesVersion(version);
      ResConfig.CURR_VERSION = version;
    } else report(`the page applied no version: ${path}`);
    this.UpDateByZip2();
  }
}
