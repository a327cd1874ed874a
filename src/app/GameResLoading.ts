import type { ComPublicData } from '../core/ComPublicData';
import { GameConfig } from '../core/GameConfig';
import { askHostPage, hostPage } from '../core/hostPage';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiLoader } from '../engine/ui/UiLoader';
import type { UiProgressBar } from '../engine/ui/UiProgressBar';
import type { UiText } from '../engine/ui/UiText';
import { LoginScene } from '../net/LoginScene';
import { UserUploadDataType } from '../platform/UserUploadDataType';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { ResourcesManager } from '../ui/framework/ResourcesManager';

/** Pages of `c_type`. */
enum Progress {
  HIDDEN,
  SHOWN,
}
/** Numbers of the texts in `getPromptText`. */
const FIRST_START = 0;
const LOADING_PACKAGE = 1;
const LOADED_OF_ALL = 2;
/** Percent. */
const HALF = 50;

/**
 * The loaded percentage of the package that is loading now, as if all packages had the same size: when 60 % of four
 * packages are loaded, the third one is at 40 %.
 */
function percentOfCurrentPackage(percent: number, packageCount: number): number {
  const percentPerPackage = 100 / packageCount;
  const share = Math.floor(percent % percentPerPackage) / percentPerPackage;
  return Math.floor(share * 100);
}

/** Loading screen with progress bars. Shown on desktop pages when the files for the login take long to load. */
export class GameResLoading extends QF_Dialog<'NewLgoinLoad/Com_ResLoading'> {
  private shownPercent = 0;

  constructor() {
    super('NewLgoinLoad/Com_ResLoading');
    this.no_notch = this.no_bars = true;
    const picture = this.view?.findChild('lod_info') as UiLoader | null;
    if (picture) picture.url = ResConfig.getSceneJumpInfoImage(askHostPage<string>('getSdkJumpSceneUrl') || '001.jpg');
    this.setText('text_first', this.getPromptText(FIRST_START));
    for (const name of ['progress_bar', 'progress_bar1']) {
      const bar = this.view?.findChild(name) as UiProgressBar | null;
      if (bar) Object.assign(bar, { max: 100, value: 0 });
    }
    const logsInAutomatically = Number(hostPage.autoSid) > 0;
    this.view?.setPage('c_platform', logsInAutomatically);
    if (!logsInAutomatically) return;
    // The player does not see the login screen, so the texts of the channel are shown here.
    const [firstLine = '', secondLine = ''] = String(askHostPage('getSdkPlaceInfo') ?? '').split('\n');
    this.setText('text_PlaceInfo', firstLine);
    this.setText('text_PlaceInfo2', secondLine);
  }

  /** Does not show the loading screen if the login scene is already open. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    return !LoginScene.isOpen && !record?.isBack() && super.onDisplay(record);
  }

  /**
   * Shows the progress of loading in two bars: one for all packages, one for the current package. `fraction` is the
   * loaded share of all files, 0 to 1.
   */
  onLoadeResd(fraction: number): void {
    const packages = ResourcesManager.GameInitUI;
    const loadedPackages = Math.floor(fraction * packages.length);
    const percent = Math.floor(100 * fraction);
    this.view?.setPage('c_type', Progress.SHOWN);
    const currentPackage = packages[loadedPackages] ?? packages.at(-1);
    this.setText('text_prompt', TemplateReader.formate2(this.getPromptText(LOADING_PACKAGE), [currentPackage]));
    const rate = [loadedPackages, packages.length, `${percent}%`];
    this.setText('text_rate', TemplateReader.formate2(this.getPromptText(LOADED_OF_ALL), rate));
    this.setBar('progress_bar1', percentOfCurrentPackage(percent, packages.length));
    this.setBar('progress_bar', percent);
    // The host page learns when half of the files are loaded.
    this.reportHalf(percent);
  }

  /** Tells the host page once when half of the files are loaded. */
  private reportHalf(percent: number): void {
    if (this.shownPercent >= HALF) return;
    if (percent >= HALF) askHostPage('report', { type: UserUploadDataType.PAR_FIRSTLOAD50 });
    this.shownPercent = percent;
  }

  /** Text number `index` that the host page provides for this screen, in the player's language. */
  private getPromptText(index: number): string {
    return hostPage.gameResLoadingText?.[GameConfig.language]?.[index] ?? '';
  }

  private setText(name: string, text: string): void {
    const field = this.view?.findChild(name) as UiText | null;
    if (field) field.text = text;
  }

  private setBar(name: string, value: number): void {
    const bar = this.view?.findChild(name) as UiProgressBar | null;
    if (bar) bar.value = value;
  }
}
