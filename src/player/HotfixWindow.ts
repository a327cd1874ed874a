import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { loader } from '../engine/Loader';
import { report } from '../engine/report';
import type { UiText } from '../engine/ui/UiText';
import { QF_Window } from '../ui/framework/QF_Window';
import { type HotfixWindowData, ALL_TABLES } from './HotfixWindowData';
import { TableUpdates } from './TableUpdates';

const PROGRESS_TEXT = 105624;
const APPLYING_TEXT = 105713;

/** Loads newer tables while the player waits, one archive after the other. */
export class HotfixWindow extends QF_Window<'NewLogin/OnlineUpUI'> {
  constructor() {
    super('NewLogin/OnlineUpUI', { mode: 'full' });
    this.setMaskClick(false);
  }

  /** Loads all tables if `record` asks for it, otherwise the versions in `hotfixArr`. Without any, closes at once. */
  override onDisplay(record: HotfixWindowData | null = null): boolean {
    const loadsAll = record?.type === ALL_TABLES;
    if (!loadsAll && !TableUpdates.hotfixArr.length) {
      this.finish();
      return false;
    }
    super.onDisplay(record);
    this.showProgress(0);
    if (loadsAll) this.loadAll();
    else this.loadNext();
    return true;
  }

  /** Loads the oldest version that is missing, then the next one, until the tables are up to date. */
  private loadNext(): void {
    const version = TableUpdates.hotfixArr.shift();
    if (version === undefined) {
      this.finish();
      return;
    }
    TableUpdates.updateVersion = version;
    this.load(`update/${version}.zip?v=${Math.random()}`, (url) => this.applyVersion(version, url));
  }

  /** Replaces the tables that this version has changed, then continues with the next version. */
  private applyVersion(version: number, url: string): void {
    const continueOrFail = (success: boolean) => {
      if (!success) {
        this.fail(url);
        return;
      }
      TableUpdates.hotfix_current_version = version;
      this.loadNext();
    };
    TemplateReader.updateTemplate_zip(url, Callback.of(this, continueOrFail));
  }

  /** Loads the archive with all tables. Its name can have changed with the update, so the file names come first. */
  private loadAll(): void {
    loader.published.renewVersions(Callback.of(this, this.loadArchive));
  }

  private loadArchive(): void {
    this.load(`${TemplateReader.ZIP_template}?random=${Math.random()}`, (url) => {
      const finishOrFail = (success: boolean) => (success ? this.finish() : this.fail(url));
      TemplateReader.updateTemplate_zipnew(url, loader.get(url), Callback.of(this, finishOrFail));
    });
  }

  /** Loads an archive and shows the progress. `apply` then replaces the tables with those in the archive. */
  private load(url: string, apply: (url: string) => void): void {
    const whenLoaded = (success: boolean) => {
      if (!success) {
        this.fail(url);
        return;
      }
      this.write(TemplateReader.getLanguageById(APPLYING_TEXT));
      apply(url);
    };
    const isCalledOnce = false;
    const progress = Callback.of(this, this.showProgress, [], isCalledOnce);
    loader.load({ url, type: 'buffer' }, Callback.of(this, whenLoaded), progress);
  }

  /**
   * Closes the window after a failure. The version counts as missing, so that the next announcement offers it again.
   */
  private fail(url: string): void {
    report(`no tables from ${url}`);
    TableUpdates.hotfixArr = [];
    this.finish();
    prompt(Text.LOADING_FAILED);
  }

  private finish(): void {
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_HOTFIX);
    TableUpdates.hotfixPatching = false;
    TableUpdates.updateVersion = 0;
  }

  private showProgress(share: number): void {
    this.write(TemplateReader.getLanguageById2(PROGRESS_TEXT, Math.ceil(share * 100), 100));
  }

  private write(text: string): void {
    const field = this.view?.findChild('text_progress') as UiText | null;
    if (field) field.text = text;
  }
}
