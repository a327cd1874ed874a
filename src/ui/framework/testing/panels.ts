import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { PanelManageIdx } from '../../../core/PanelManageIdx';
import '../../../engine/ui/elements';
import { startHeadless, type World } from '../../../engine/testing/headless';
import type { UiComponent } from '../../../engine/ui/UiComponent';
import type { UiList } from '../../../engine/ui/UiList';
import type { UiObject } from '../../../engine/ui/UiObject';
import { UiPackage } from '../../../engine/ui/UiPackage';
import { root } from '../../../engine/ui/UiRoot';
import { ManageBasis } from '../../../core/ManageBasis';
import { SceneType } from '../../../core/SceneType';
import { TemplateReader } from '../../../core/TemplateReader';
import { GameUI } from '../GameUI';
import { PanelManage } from '../PanelManage';
import { ResourcesManager } from '../ResourcesManager';
import { partOf } from '../../../core/testing/partOf';

type Table = { key: string[]; data: unknown[][] };

/**
 * `table('id name', [1, 'a'])` gives the columns `id` and `name` and one row.
 */
export const table = (key: string, ...data: unknown[][]): Table => ({ key: key.split(' '), data });

/**
 * Kept from the time of import, so that a second `startPanels` wraps the original function again
 * and not the earlier replacement.
 */
const getPackage = UiPackage.get;

/**
 * Starts the panel manager with the built packages and tables. Import the `register.ts` of the tested feature first.
 * `tables` replace the real ones.
 */
export function startPanels(tables: Record<string, Table> = {}, player: object = {}): World {
  const world = startHeadless();
  const built = join(process.cwd(), 'build');
  if (!existsSync(join(built, 'res/fg/Common.fui')))
    throw new Error('Build the content first: npx tsx tools/content/build.ts');
  // A file that was not built gives null instead of an exception.
  world.platform.files = (url) => (existsSync(join(built, url)) ? readFileSync(join(built, url)) : null);

  const folder = join(process.cwd(), 'content/tables');
  const real = Object.fromEntries(
    readdirSync(folder)
      .filter((file) => file !== 'schema.json')
      .map((file) => [file.slice(0, -5), JSON.parse(readFileSync(join(folder, file), 'utf8')) as Table]),
  );
  // A table in `tables` replaces the real one of the same name as a whole; rows are not merged.
  TemplateReader.useTables({ ...real, ...tables });

  const packages = readdirSync(join(built, 'res/fg')).filter((file) => file.endsWith('.fui'));
  // Marks "Common.fui" as the loaded package "Common", although its bytes are read only by
  // `UiPackage.get` below.
  for (const file of packages) ResourcesManager.AlreadyLoadedUI.set(file.slice(0, -4), true);
  // Reads a UI package when it is first used, because most tests use few of them.
  UiPackage.get = (name) => {
    // Adds a package at most once. A name without a built file goes straight to the original
    // function, which decides the result.
    if (!getPackage(name) && packages.includes(`${name}.fui`))
      UiPackage.add(readFileSync(join(built, 'res/fg', `${name}.fui`)));
    return getPackage(name);
  };

  // Holds only the members listed here. `player` is spread last, so a test can override any of
  // them or add more.
  ManageBasis.CharData = partOf({
    time: 1_700_000_000,
    lv: 50,
    isSmallGame: () => false,
    getResValue: () => 0,
    getAddPer: () => 0,
    m_playerUid: 7,
    playerUid: 7,
    ...player,
  });
  ManageBasis.SceneManage = partOf({ CurrSceneID: SceneType.HOME, visible: true });
  ManageBasis.PanelManage = PanelManage.inst;
  root.addChild(GameUI.inst);
  return world;
}

/** Loads the classes of all registered panels, so that they open at once. */
export async function loadPanelCode(): Promise<void> {
  const rows = [...PanelManage.inst.PanelMap.values()];
  await Promise.all([
    ...rows.map(async (row) => (row._class ??= await row.load?.())),
    ...PanelManage.pages.map(([, load]) => load()),
  ]);
}

export const isShown = (id: PanelManageIdx): boolean => PanelManage.inst.IsPanelShow(id);
/**
 * The panel must exist already; otherwise reading `m_comBase` throws.
 */
export const viewOf = (id: PanelManageIdx): UiComponent => PanelManage.inst.getPanelById(id)!.m_comBase;
/** Finds a descendant by a path of names, for example "com_window/btn_close". */
export const childAt = <T extends UiObject = UiComponent>(of: UiComponent, path: string): T =>
  path.split('/').reduce<UiObject>((at, name) => (at as UiComponent).getChild(name), of) as T;
export const rowOf = (of: UiComponent, list: string, index: number): UiComponent =>
  childAt<UiList>(of, list).rowAt(index) as UiComponent;
/**
 * The number of the controller's current page, counted from 0. The controller must exist.
 */
export const pageOf = (of: UiComponent, controller: string): number => of.findController(controller)!.selectedIndex;
