import { askHostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { SceneType } from '../../core/SceneType';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { loader, type LoadItem } from '../../engine/Loader';
import { textures } from '../../engine/Textures';
import { UiPackage } from '../../engine/ui/UiPackage';
import { MessageBoxKind } from '../../core/MessageBoxKind';

/**
 * UI packages with a special rule. `lock`: the textures are never released. `skinID`: the UI package is needed only
 * while this skin of the home city is active.
 */
const GUI_PNG_NUMBER: Record<string, { lock?: true; skinID?: number }> = {
  Common: { lock: true },
  SceneSwitch: { lock: true },
  UIAni: { lock: true },
  MainInterface: { lock: true },
  Head: { lock: true },
  BuildSkin1: { skinID: 1 },
  BuildSkin2: { skinID: 2 },
  BuildSkin3: { skinID: 3 },
};
const COULD_NOT_LOAD_TEXT = 105768;
/** Files for the first battles of a new player. */
const FIRST_BATTLES = [
  'res/bg/BattleMap/1/1_0x0.jpg',
  'res/bg/BattleMap/1/1_0x1.jpg',
  ResConfig.getEffectUrl('battlestart'),
  ...[1001, 1002, 1003, 1006, 1004].map((hero) => figure(hero, ResConfig.ANI_HERO)),
  ...[101, 102, 103, 104, 105, 109].map((army) => figure(army, ResConfig.ANI_ARMY)),
  ...['win', 'zhangu'].map((name) => ResConfig.getSpineAni(name)),
];
const RECENT_PANELS_KEPT = 3;
/** Descriptions of UI packages load before their pictures. This share of the progress bar belongs to them. */
const DESCRIPTION_SHARE = 0.3;
/** Priority of files that are loaded before they are needed. All others load first. */
const PRELOADING = 4;

function figure(id: number, kind: string): string {
  return ResConfig.getAniUrl(id, 0, 0, kind).split('#')[0];
}

/** Whether an object of the screen has been removed from it. Always false for other objects. */
function isRemoved(owner: { parent?: unknown; isDisposed?: boolean } | null): boolean {
  if (!owner) return false;
  return !!owner.isDisposed || ('parent' in owner && !owner.parent);
}

/** Whether a texture belongs to a UI package. The textures of `UIAni` are never released. */
function isReleasable(url: string): boolean {
  return url.includes('res/fg') && !url.includes('res/fg/UIAni');
}

/** Receives the share that is loaded, from 0 to 1. */
type Progress = (share: number) => void;
const onProgress = (show: Progress): Callback => Callback.of(null, show, [], false);

/** A picture that contains images of the UI package `name`. */
interface PackagePicture {
  name: string;
  url: string;
}

/**
 * Loads UI packages and single files, and releases textures that no screen needs.
 *
 * `AddPackage` loads the descriptions of the packages first (`loadMissing`), because they name the pictures that follow
 * (`loadPictures`). Each stage of the game preloads what comes next: `GameInitAftTempalte`, `GameInitBefTemplate` and
 * `GameInitAftTempalte2` before and during the login, `GameingPreLoad` in the first scene.
 */
export class ResourcesManager {
  /** Names of the loaded UI packages, and URLs of the loaded files. */
  static readonly AlreadyLoadedUI = new Map<string, boolean>();
  /** URLs of pictures whose textures are never released. */
  static readonly GUI_PNG_NULOCK = new Set<string>();
  /** UI packages of the panels that were opened last, the oldest first. */
  static KeepReference: string[][] = [];
  // UI packages and files that are needed for the login
  static GameInitUI = ['SceneSwitch', 'NewLogin'];
  static GameInitItionalUI: LoadItem[] = [];
  // UI packages and files that are preloaded until the player enters the game
  static GameInitAftShowUI: string[] = [];
  static GameInitItionalAftShowUI: LoadItem[] = [];
  // UI packages and files that are preloaded during the game
  static GamingPreUI: string[] = [];
  static GamingPreAdditonalUI: LoadItem[] = [];
  static hasPreLoad = false;
  /** Returns the UI packages of open and waiting panels. Set by `PanelManage`. */
  static packagesInUse: () => string[] = () => [];
  private static _inst: ResourcesManager | null = null;

  /** File names of the pictures of the loading screen. */
  JumpPicMap = new Map<string, boolean>();
  /** Number of unfinished calls of `AddPackage`. */
  AddResNum = 0;
  /** URLs of files that could not be loaded and were not reported yet. */
  private readonly failed = new Set<string>();

  constructor() {
    loader.on('error', this, (url: string) => this.failed.add(url));
  }

  static get inst(): ResourcesManager {
    return (ResourcesManager._inst ??= new ResourcesManager());
  }

  /**
   * Loads those of the UI packages and files that are missing, then runs `complete`, also after a failure. Files with a
   * low `priority` (1 to 4) load first.
   */
  AddPackage(
    names: string[],
    complete: Callback | null = null,
    progress: Progress | null = null,
    files: LoadItem[] = [],
    priority: LoadItem['priority'] = 1,
  ): void {
    const missingPackages = [...new Set(names)].filter((name) => !this.IsAddPackage([name]));
    const missingFiles = files.filter(({ url }) => !loader.has(url));
    // Another feature may have loaded some of the files. Notes them, so that `IsAddPackage` finds them.
    for (const { url } of files) if (loader.has(url)) ResourcesManager.AlreadyLoadedUI.set(url, true);
    const finish = () => {
      progress?.(1);
      complete?.run();
    };
    const isAllLoaded = !missingPackages.length && !missingFiles.length;
    if (isAllLoaded) {
      finish();
      return;
    }
    this.AddResNum++;
    this.loadMissing(missingPackages, missingFiles, priority, progress, () => {
      this.AddResNum--;
      finish();
    });
  }

  /** Loads the files and the descriptions of the UI packages. After that, loads the pictures of the UI packages. */
  private loadMissing(
    packages: string[],
    files: LoadItem[],
    priority: LoadItem['priority'],
    progress: Progress | null,
    end: () => void,
  ): void {
    const filesToLoad = [
      ...packages.map((name): LoadItem => ({ url: descriptionOf(name), type: 'buffer', priority })),
      ...files.map((file) => ({ priority, ...file })),
    ];
    const onFilesLoaded = (success: boolean) => {
      // After a failure, the game still uses the files that could be loaded.
      const pictures = packages.flatMap((name) => this.registerPackage(name));
      for (const { url } of files) if (loader.has(url)) this.fileLoaded(url);
      if (!success) this.reportFailure(filesToLoad);
      if (pictures.length) this.loadPictures(pictures, priority, progress, end);
      else end();
    };
    const showProgress = (share: number) => progress?.(DESCRIPTION_SHARE * share);
    loader.load(filesToLoad, Callback.of(this, onFilesLoaded), onProgress(showProgress));
  }

  /** Loads the pictures of UI packages whose descriptions are loaded. */
  private loadPictures(
    pictures: PackagePicture[],
    priority: LoadItem['priority'],
    progress: Progress | null,
    end: () => void,
  ): void {
    const finish = (success: boolean) => {
      for (const name of new Set(pictures.map((picture) => picture.name))) this.picturesLoaded(name);
      if (!success) this.reportFailure(pictures);
      end();
    };
    const showProgress = (share: number) => progress?.(DESCRIPTION_SHARE + (1 - DESCRIPTION_SHARE) * share);
    loader.load(
      pictures.map(({ url }) => ({ url, type: 'image', priority })),
      Callback.of(this, finish),
      onProgress(showProgress),
    );
  }

  /** Whether the UI packages and files are loaded. */
  IsAddPackage(names: string[], files: LoadItem[] = []): boolean {
    return (
      names.every((name) => !this.isNeeded(name) || ResourcesManager.AlreadyLoadedUI.get(name)) &&
      files.every((file) => ResourcesManager.AlreadyLoadedUI.get(file.url))
    );
  }

  /**
   * Called when a panel was shown. Stores the names of its UI packages, so that `ClearUiRes` keeps the textures of the
   * last `RECENT_PANELS_KEPT` panels.
   */
  addReference(names: string[]): void {
    if (!names.length) return;
    const recentPanels = ResourcesManager.KeepReference;
    const isKept = (name: string) =>
      !!GUI_PNG_NUMBER[name]?.lock || recentPanels.some((packages) => packages.includes(name));
    if (recentPanels.length && names.every(isKept)) return;
    recentPanels.push(names);
    while (recentPanels.length > RECENT_PANELS_KEPT) recentPanels.shift();
  }

  /** Releases the textures of UI packages that no open, waiting or recently shown panel uses. */
  ClearUiRes(): void {
    const recentlyShown = ResourcesManager.KeepReference.flat();
    const usedByScene = ManageBasis.SceneManage?.currentPackages ?? [];
    const openOrWaiting = ResourcesManager.packagesInUse();
    const keptPackages = new Set([...recentlyShown, ...usedByScene, ...openOrWaiting]);
    for (const { url, locked } of textures.entries()) {
      if (locked || !isReleasable(url)) continue;
      const name = packageOfTexture(url);
      if (name && !keptPackages.has(name)) textures.release(url);
    }
  }

  /**
   * Loads the textures of the UI package `UIAni`, and then runs the callback, which plays an animation. Returns true if
   * they are already loaded: the caller then plays the animation itself.
   */
  AddAniRes(itemId: string, callback: Callback): boolean {
    const missingTextures = (UiPackage.get('UIAni')?.atlasUrls ?? []).filter((url) => !loader.has(url));
    const isLoaded = !missingTextures.length;
    if (isLoaded) {
      // The callback is not needed: releases it without running it.
      callback.recover();
      return true;
    }
    const playIfVisible = () => {
      // The owner may have disappeared from the screen while the textures were loading.
      if (isRemoved(callback.owner)) {
        console.debug(`实例已销毁 无法播放动画 ${itemId}`);
        callback.recover();
      } else callback.run();
    };
    loader.load(
      missingTextures.map((url) => ({ url, type: 'image' })),
      Callback.of(this, playIfVisible),
    );
    return false;
  }

  // Preloading

  /** Called at the login: preloads its background and the pictures of the first loading screen. */
  GameInitAftTempalte(): void {
    const hostPicture = askHostPage<string>('getSdkJumpSceneUrl');
    const urls = [
      'res/bg/LoginBG/bg.jpg',
      ResConfig.getSceneJumpInfoImage('001.jpg'),
      ...(hostPicture ? [ResConfig.getSceneJumpInfoImage(hostPicture)] : []),
    ];
    loader.load([...new Set(urls)].map((url) => ({ url, type: 'image', priority: PRELOADING })));
  }

  /** Called on the login screen: preloads the UI packages that every player needs after the login. */
  GameInitBefTemplate(): void {
    const usedPackages = ['Common', 'MainInterface', 'Head', 'Guide', 'WolrdMap', 'WorldMapCity'];
    ResourcesManager.GameInitAftShowUI = usedPackages.filter(packageExists);
    const { GameInitAftShowUI: packages, GameInitItionalAftShowUI: files } = ResourcesManager;
    this.loadOneByOne(packages, files);
  }

  /** Called at the login: preloads the world map and all pictures of the loading screen. */
  GameInitAftTempalte2(): void {
    const mapFiles = ManageBasis.SceneManage.getSceneData(SceneType.WMAP)?.files?.() ?? [];
    loader.load(mapFiles.map((file) => ({ ...file, priority: PRELOADING })));
    const loadingScreens = TemplateReader.getTemplateArray(TemplateReader.SCENESWITCH);
    // `switchPictures` returns these pictures.
    this.JumpPicMap = new Map(loadingScreens.map((row) => [row.pic, true]));
    const pictures = this.switchPictures();
    for (const { url } of pictures) ResourcesManager.GUI_PNG_NULOCK.add(url);
    // `fileLoaded` locks the textures of the files in `GUI_PNG_NULOCK`. Locked textures are not released.
    const keepTextures = () => {
      for (const { url } of pictures) if (loader.has(url)) this.fileLoaded(url);
    };
    loader.load(
      pictures.map((picture) => ({ ...picture, priority: PRELOADING })),
      Callback.of(this, keepTextures),
    );
  }

  /** The pictures of the loading screen between two scenes. */
  switchPictures(): LoadItem[] {
    return [...this.JumpPicMap.keys()]
      .filter(Boolean)
      .map((file) => ({ url: ResConfig.getSceneJumpInfoImage(file), type: 'image' }));
  }

  /**
   * Called when the player enters the first scene after a login: preloads what he will probably open next. For a new
   * player, this includes his first battles.
   */
  GameingPreLoad(): void {
    if (ResourcesManager.hasPreLoad) return;
    ResourcesManager.hasPreLoad = true;
    const isNewPlayer = ManageBasis.CharData?.lv === 1;
    const battlePackages = isNewPlayer ? ['Battle', 'BattleStage', 'HeroTeam'] : [];
    ResourcesManager.GamingPreUI = ['Hero3', 'Pub', ...battlePackages].filter(packageExists);
    if (isNewPlayer)
      ResourcesManager.GamingPreAdditonalUI = FIRST_BATTLES.filter((url) => loader.published.knows(url)).map((url) => ({
        url,
      }));
    this.loadOneByOne(ResourcesManager.GamingPreUI, ResourcesManager.GamingPreAdditonalUI);
  }

  /**
   * Preloads the first package together with the first file, removes both from their lists and continues with the next
   * ones. A scene that needs the packages earlier empties their list and loads them itself.
   */
  private loadOneByOne(packages: string[], files: LoadItem[], isRetry = false): void {
    if (!packages.length && !files.length) return;
    const nextPackage = packages.slice(0, 1);
    const nextFile = files.slice(0, 1);
    const loadNext = () => {
      const isLoaded = this.IsAddPackage(nextPackage);
      // A scene change cancels loads, so each package gets a second attempt.
      const triesAgain = !isLoaded && !isRetry;
      if (!triesAgain) {
        packages.shift();
        files.shift();
      }
      this.loadOneByOne(packages, files, triesAgain);
    };
    this.AddPackage(nextPackage, Callback.of(this, loadNext), null, nextFile, PRELOADING);
  }

  /** UI packages of other skins of the home city are not needed. */
  private isNeeded(name: string): boolean {
    const skinID = GUI_PNG_NUMBER[name]?.skinID;
    return !skinID || skinID === ManageBasis.classes.BuildData.instance.m_nSkinID;
  }

  /** Reads the loaded description of a UI package. Returns the pictures that the package needs in addition. */
  private registerPackage(name: string): PackagePicture[] {
    const description = loader.get(descriptionOf(name)) as Uint8Array | null;
    const uiPackage = description && UiPackage.add(description, ResConfig.UI_FGPackage);
    if (!uiPackage) return [];
    if (!uiPackage.atlasUrls.length) ResourcesManager.AlreadyLoadedUI.set(name, true);
    return uiPackage.atlasUrls.map((url) => ({ name, url }));
  }

  private picturesLoaded(name: string): void {
    const pkg = UiPackage.get(name);
    if (!pkg?.atlasUrls.every((url) => loader.has(url))) return;
    ResourcesManager.AlreadyLoadedUI.set(name, true);
    if (GUI_PNG_NUMBER[name]?.lock) for (const url of pkg.atlasUrls) textures.lock(url, true);
  }

  private fileLoaded(url: string): void {
    ResourcesManager.AlreadyLoadedUI.set(url, true);
    if (ResourcesManager.GUI_PNG_NULOCK.has(url)) textures.lock(url, true);
  }

  /** Reports the first file that failed. A load that a scene change cancelled is no failure. */
  private reportFailure(items: LoadItem[]): void {
    const failedUrls = items.map(({ url }) => url).filter((url) => this.failed.delete(url));
    if (failedUrls.length) this.showLoadFailure(failedUrls[0]);
  }

  /** Tells the player what could not be loaded. Shows only one message box, even if many files fail. */
  showLoadFailure(what: string): void {
    const { PanelManage } = ManageBasis;
    const canShowMessage = PanelManage && ResourcesManager.AlreadyLoadedUI.get('Common');
    if (!canShowMessage || PanelManage.IsPanelShow(PanelManageIdx.COMMON_MESSAGEBOX)) return;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.NOTICE,
      title: TemplateReader.getLanguageById(Text.LOADING_FAILED),
      content: `${TemplateReader.getLanguageById(COULD_NOT_LOAD_TEXT)}${what}  `,
    });
  }
}

/** URL of the file that describes the components of a UI package. */
const descriptionOf = (name: string): string => `${ResConfig.UI_FGPackage}${name}.fui`;
/** Name of the UI package to which a texture belongs: "Shop" for "res/fg/Shop_atlas0.webp". */
export const packageOfTexture = (url: string): string => /([^/]+)_atlas/.exec(url)?.[1] ?? '';
/** False for UI packages of features that are not part of this build. */
const packageExists = (name: string): boolean => loader.published.knows(descriptionOf(name));
