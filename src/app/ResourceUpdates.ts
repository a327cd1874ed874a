import { askHostPage, hostPage } from '../core/hostPage';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { LoginLogic } from '../net/LoginLogic';
import { report } from '../engine/report';
import { QF_SdkProcess } from '../platform/QF_SdkProcess';
import { startText, StartText } from './startText';

const MB = 1024 * 1024;

/** The percentage with two decimals. */
const percentOf = (loaded: number, total: number): number => Math.round((loaded / total) * 10000) / 100;

/** Sorts a list of versions, and removes those up to the installed one. */
function keepNewerVersions(versions: number[], installedVersion: number): void {
  const isInstalled = (version: number) => !(version > installedVersion);
  versions.sort((a, b) => a - b);
  while (versions.length && isInstalled(versions[0])) versions.shift();
}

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

  /** Begins the updates. Testers are offered other versions than players. */
  UpDateByZip(): void {
    const canUpdate = typeof hostPage.updateByZip === 'function';
    if (!canUpdate) {
      this.done();
      return;
    }
    const installedVersion = QF_SdkProcess.inst.GetResourcesVersion();
    ResConfig.CURR_VERSION = installedVersion;
    const versions = LoginLogic.isWhitelist() ? hostPage.resVerTest : hostPage.resVer;
    if (Array.isArray(versions) && versions.length) {
      keepNewerVersions(versions, installedVersion);
      this.resVerArr = versions;
    }
    this.UpDateByZip2();
  }

  /** Lets the host page install the next version. Calls `done` after the last one. */
  private UpDateByZip2(): void {
    const version = this.resVerArr.map(Number).find((offered) => offered > this.UpDataResVer);
    if (version === undefined) {
      this.done();
      return;
    }
    this.UpDataResVer = version;
    // The random number keeps the device from using an old copy of the file.
    const url = `${hostPage.resURL}${version}.zip?v=${Math.random()}`;
    askHostPage(
      'updateByZip',
      url,
      (...progress: [string, number, number, number]) => this.onUpDateEvent(...progress),
      (path: string) => this.onUpDateEnd(path),
    );
  }

  /**
   * Called by the host page during an update: shows the progress on the app's start screen. `loaded` and `total` are
   * bytes, `rate` is in KB per second.
   */
  private onUpDateEvent(state: string, loaded: number, total: number, rate: number): void {
    const updateNumber = this.resVerArr.map(Number).indexOf(this.UpDataResVer) + 1;
    const updateCount = this.resVerArr.length;
    let text = '';
    let percent = 0;
    if (state === 'downloading') {
      percent = total > 0 ? percentOf(loaded, total) : 0;
      const values = [updateNumber, updateCount, Math.floor(rate), sizeText(loaded), sizeText(total)];
      text = TemplateReader.formate2(startText(StartText.LOADING_UPDATE), values);
    } else if (state === 'updating' || state === 'updateError') {
      percent = 100;
      text = TemplateReader.formate2(startText(StartText.APPLYING_UPDATE), [updateNumber, updateCount]);
    }
    QF_SdkProcess.inst.ChangeFlashText(text);
    QF_SdkProcess.inst.ChangeFlashProgress(percent);
  }

  /** Called by the host page after an update. `path` ends in the version, such as "…/12.zip". */
  private onUpDateEnd(path: string): void {
    const version = Number(path.slice(path.lastIndexOf('/') + 1).split('.zip')[0]);
    if (version > 0) {
      QF_SdkProcess.inst.SetResourcesVersion(version);
      ResConfig.CURR_VERSION = version;
    } else report(`the page applied no version: ${path}`);
    this.UpDateByZip2();
  }
}
