import { Callback } from '../../engine/Callback';
import { report } from '../../engine/report';
import type { PanelRow } from './PanelRow';
import { ResourcesManager } from './ResourcesManager';

/** Loads the code and the UI packages of panels. */
export class PanelLoader {
  /** Functions that load the code of pages, each with the id of the panel that shows the page. */
  static readonly pages: [host: number, load: () => Promise<unknown>][] = [];

  isLoaded(row: PanelRow | undefined): boolean {
    return !!row?._class && ResourcesManager.inst.IsAddPackage(row.resName);
  }

  /** Loads code and packages in parallel. `done` also runs if something cannot be loaded. */
  load(row: PanelRow, done: () => void): void {
    let unfinishedLoads = 2;
    const end = () => {
      if (!--unfinishedLoads) done();
    };
    ResourcesManager.inst.AddPackage(row.resName, Callback.of(this, end));
    if (row._class || !row.load) {
      end();
      return;
    }

    // Other features can add pages to the panel.
    const pagesOfPanel = PanelLoader.pages.filter(([host]) => host === row.name);
    Promise.all([row.load(), ...pagesOfPanel.map(([, loadPage]) => loadPage())])
      .then(
        ([panelClass]) => void (row._class = panelClass),
        (error) => report(`the code of ${row.className} does not load`, error),
      )
      .then(end);
  }
}
