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

const HALF = 50;

/** Loading screen with progress bars. Shown on desktop pages when the files for the login take long to load. */
export class GameResLoading extends QF_Dialog<'NewLgoinLoad/Com_ResLoading'> {
  private progress = 0;

  constructor() {
    super('NewLgoinLoad/Com_ResLoading');
    this.no_notch = this.no_bars = true;
    const picture = this.view?.findChild('lod_info') as UiLoader | null;
    if (picture) picture.url = ResConfig.getSceneJumpInfoImage(askHostPage<string>('getSdkJumpSceneUrl') || '001.jpg');
    this.write('text_first', this.getPromptText(0));
    for (const name of ['progress_bar', 'progress_bar1']) {
      const bar = this.view?.findChild(name) as UiProgressBar | null;
      if (bar) Object.assign(bar, { max: 100, value: 0 });
    }
    const fixedServer = Number(hostPage.autoSid) > 0;
    this.view?.setPage('c_platform', fixedServer);
    if (!fixedServer) return;
    const [first = '', second = ''] = String(askHostPage('getSdkPlaceInfo') ?? '').split('\n');
    this.write('text_PlaceInfo', first);
    this.write('text_PlaceInfo2', second);
  }

  /** Does not show the loading screen if the login scene is already open. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    return !LoginScene.isOpen && !record?.isBack() && super.onDisplay(record);
  }

  /** `fraction`: loaded share of the files for the login, 0 to 1. */
  onLoadeResd(fraction: number): void {
    const names = ResourcesManager.GameInitUI;
    const share = 100 / names.length;
    const index = Math.floor(fraction * names.length);
    const percent = Math.floor(100 * fraction);
    this.view?.setPage('c_type', 1);
    this.write('text_prompt', TemplateReader.formate2(this.getPromptText(1), [names[index] ?? names.at(-1)]));
    this.write('text_rate', TemplateReader.formate2(this.getPromptText(2), [index, names.length, `${percent}%`]));
    this.fill('progress_bar1', Math.floor((Math.floor(percent % share) / share) * 100));
    this.fill('progress_bar', percent);
    if (this.progress >= HALF) return;
    if (percent >= HALF) askHostPage('report', { type: UserUploadDataType.PAR_FIRSTLOAD50 });
    this.progress = percent;
  }

  private getPromptText(index: number): string {
    return hostPage.gameResLoadingText?.[GameConfig.language]?.[index] ?? '';
  }

  private write(name: string, text: string): void {
    const field = this.view?.findChild(name) as UiText | null;
    if (field) field.text = text;
  }

  private fill(name: string, value: number): void {
    const bar = this.view?.findChild(name) as UiProgressBar | null;
    if (bar) bar.value = value;
  }
}
