import { askHostPage } from '../../core/hostPage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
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
const DESCRIPTION_SHARE = 0.3;

function figure(id: number, kind: string): string {
  return ResConfig.getAniUrl(id, 0, 0, kind).split('#')[0];
}

type Progress = (share: number) => void;

/** Loads UI packages and single files, and releases textures that no screen needs. */
export class ResourcesManager {
  static readonly AlreadyLoadedUI = new Map<string, boolean>();
  static readonly GUI_PNG_NULOCK = new Set<string>();
  static KeepReference: string[][] = [];
  static GameInitUI = ['SceneSwitch', 'NewLogin'];
  static GameInitItionalUI: LoadItem[] = [];
  static GameInitAftShowUI: string[] = [];
  static GameInitItionalAftShowUI: LoadItem[] = [];
  static GamingPreUI: string[] = [];
  static GamingPreAdditonalUI: LoadItem[] = [];
  static hasPreLoad = false;
  /** Returns the UI packages of open and waiting panels. Set by `PanelManage`. */
  static packagesInUse: () => string[] = () => [];
  private static _inst: ResourcesManager | null = null;

  JumpPicMap = new Map<string, boolean>();
  AddResNum = 0;
  private readonly failed = new Set<string>();

  constructor() {
    loader.on('error', this, (url: string) => this.failed.add(url));
  }

  static get inst(): ResourcesManager {
    return (ResourcesManager._inst ??= new ResourcesManager());
  }

  AddPackage(
    names: string[],
    complete: Callback | null = null,
    progress: Progress | null = null,
    files: LoadItem[] = [],
    priority: LoadItem['priority'] = 1,
  ): void {
    const packages = [...new Set(names)].filter(
      (name) => this.isNeeded(name) && !ResourcesManager.AlreadyLoadedUI.get(name),
    );
    const missing = files.filter((file) => !this.isLoaded(file.url));
    for (const file of files) if (this.isLoaded(file.url)) ResourcesManager.AlreadyLoadedUI.set(file.url, true);
    if (!packages.length && !missing.length) {
      progress?.(1);
      complete?.run();
      return;
    }
    this.AddResNum++;
    const end = () => {
      this.AddResNum--;
      progress?.(1);
      complete?.run();
    };
    const filesToLoad = [
      ...packages.map((name): LoadItem => ({ url: `${ResConfig.UI_FGPackage}${name}.fui`, type: 'buffer', priority })),
      ...missing.map((file) => ({ priority, ...file })),
    ];
    loader.load(
      filesToLoad,
      Callback.of(this, (success: boolean) => {
        const pictures = packages.flatMap((name) => this.registerPackage(name));
        for (const { url } of missing) if (loader.has(url)) this.fileLoaded(url);
        if (!success) this.reportFailure(filesToLoad);
        if (!pictures.length) {
          end();
          return;
        }
        loader.load(
          pictures.map(({ url }) => ({ url, type: 'image', priority })),
          Callback.of(this, (all: boolean) => {
            for (const name of new Set(pictures.map((picture) => picture.name))) this.picturesLoaded(name);
            if (!all) this.reportFailure(pictures);
            end();
          }),
          Callback.of(
            this,
            (share: number) => progress?.(DESCRIPTION_SHARE + (1 - DESCRIPTION_SHARE) * share),
            [],
            false,
          ),
        );
      }),
      Callback.of(this, (share: number) => progress?.(DESCRIPTION_SHARE * share), [], false),
    );
  }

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
    const recentLists = ResourcesManager.KeepReference;
    const areAllKept = names
      .filter((name) => !GUI_PNG_NUMBER[name]?.lock)
      .every((name) => recentLists.some((list) => list.includes(name)));
    if (recentLists.length && areAllKept) return;
    recentLists.push(names);
    while (recentLists.length > RECENT_PANELS_KEPT) recentLists.shift();
  }

  /** Releases the textures of UI packages that no open, waiting or recently shown panel uses. */
  ClearUiRes(): void {
    const keep = new Set([
      ...ResourcesManager.KeepReference.flat(),
      ...(ManageBasis.SceneManage?.currentPackages ?? []),
      ...ResourcesManager.packagesInUse(),
    ]);
    for (const entry of textures.entries()) {
      if (entry.locked || !entry.url.includes('res/fg') || entry.url.includes('res/fg/UIAni')) continue;
      const name = /([^/]+)_atlas/.exec(entry.url)?.[1];
      if (name && !keep.has(name)) textures.release(entry.url);
    }
  }

  /**
   * Returns true if the textures of the UI package `UIAni` are loaded. Otherwise loads them and then runs the callback.
   */
  AddAniRes(itemId: string, callback: Callback): boolean {
    const missing = (UiPackage.get('UIAni')?.atlasUrls ?? []).filter((url) => !loader.has(url));
    if (!missing.length) {
      callback.recover();
      return true;
    }
    loader.load(
      missing.map((url) => ({ url, type: 'image' })),
      Callback.of(this, () => {
        const owner = callback.owner as { parent?: unknown; isDisposed?: boolean } | null;
        if (owner?.isDisposed || (owner && 'parent' in owner && !owner.parent)) {
          console.debug(`实例已销毁 无法播放动画 ${itemId}`);
          callback.recover();
        } else callback.run();
      }),
    );
    return false;
  }

  // Preloading

  GameInitAftTempalte(): void {
    const picture = askHostPage<string>('getSdkJumpSceneUrl');
    const urls = [
      'res/bg/LoginBG/bg.jpg',
      ResConfig.getSceneJumpInfoImage('001.jpg'),
      ...(picture ? [ResConfig.getSceneJumpInfoImage(picture)] : []),
    ];
    loader.load([...new Set(urls)].map((url) => ({ url, type: 'image', priority: 4 })));
  }

  GameInitBefTemplate(): void {
    ResourcesManager.GameInitAftShowUI = [
      'Common',
      'MainInterface',
      'Head',
      'Guide',
      'WolrdMap',
      'WorldMapCity',
    ].filter(packageExists);
    ResourcesManager.GameInitItionalAftShowUI = [];
    this.loadOneByOne(
      'start-up',
      () => ResourcesManager.GameInitAftShowUI,
      () => ResourcesManager.GameInitItionalAftShowUI,
    );
  }

  GameInitAftTempalte2(): void {
    const tiles = ManageBasis.classes.WorldMapData.getWMapBgImgArr();
    loader.load(tiles.map((url) => ({ url, type: 'image', priority: 4 })));
    this.JumpPicMap = new Map(
      TemplateReader.getTemplateArray(TemplateReader.SCENESWITCH).map((row) => [row.pic, true]),
    );
    const pictures = this.switchPictures();
    for (const { url } of pictures) ResourcesManager.GUI_PNG_NULOCK.add(url);
    loader.load(
      pictures.map((picture) => ({ ...picture, priority: 4 })),
      Callback.of(this, () => {
        for (const { url } of pictures) if (loader.has(url)) this.fileLoaded(url);
      }),
    );
  }

  switchPictures(): LoadItem[] {
    return [...this.JumpPicMap.keys()]
      .filter(Boolean)
      .map((file) => ({ url: ResConfig.getSceneJumpInfoImage(file), type: 'image' }));
  }

  GameingPreLoad(): void {
    if (ResourcesManager.hasPreLoad) return;
    ResourcesManager.hasPreLoad = true;
    const beginner = ManageBasis.CharData?.lv === 1;
    ResourcesManager.GamingPreUI = ['Hero3', 'Pub', ...(beginner ? ['Battle', 'BattleStage', 'HeroTeam'] : [])].filter(
      packageExists,
    );
    if (beginner)
      ResourcesManager.GamingPreAdditonalUI = FIRST_BATTLES.filter((url) => loader.knows(url)).map((url) => ({ url }));
    this.loadOneByOne(
      'in the game',
      () => ResourcesManager.GamingPreUI,
      () => ResourcesManager.GamingPreAdditonalUI,
    );
  }

  /**
   * Loads the UI packages and files one after another; emptying the lists stops it. An entry stays in its list until it
   * is loaded, so that a scene that needs it can wait for it.
   */
  private loadOneByOne(tag: string, packages: () => string[], files: () => LoadItem[]): void {
    const triedAgain = new Set<string>();
    const next = () => {
      const [name] = packages();
      const [file] = files();
      if (name === undefined && !file) return;
      const loaded = () => {
        // A scene change has cancelled this load: try once more.
        const wasCancelled = name !== undefined && !this.IsAddPackage([name]) && !triedAgain.has(name);
        if (wasCancelled) {
          triedAgain.add(name);
          next();
          return;
        }
        if (packages()[0] === name) packages().shift();
        if (files()[0] === file) files().shift();
        next();
      };
      this.AddPackage(name === undefined ? [] : [name], Callback.of(this, loaded), null, file ? [file] : [], 4);
    };
    next();
  }

  private isNeeded(name: string): boolean {
    const skinID = GUI_PNG_NUMBER[name]?.skinID;
    return !skinID || skinID === ManageBasis.classes.BuildData.instance.m_nSkinID;
  }

  private isLoaded(url: string): boolean {
    return loader.has(url);
  }

  private registerPackage(name: string): { name: string; url: string }[] {
    const bytes = loader.get(`${ResConfig.UI_FGPackage}${name}.fui`) as Uint8Array | null;
    const pkg = bytes && UiPackage.add(bytes, ResConfig.UI_FGPackage);
    if (!pkg) return [];
    if (!pkg.atlasUrls.length) ResourcesManager.AlreadyLoadedUI.set(name, true);
    return pkg.atlasUrls.map((url) => ({ name, url }));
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
    const url = items.map((item) => item.url).filter((one) => this.failed.delete(one))[0];
    if (url) this.showLoadFailure(url);
  }

  /** Shows only one message box, even if many files fail. */
  showLoadFailure(what: string): void {
    const { PanelManage } = ManageBasis;
    if (!PanelManage || !ResourcesManager.AlreadyLoadedUI.get('Common')) return;
    if (PanelManage.IsPanelShow(PanelManageIdx.COMMON_MESSAGEBOX)) return;
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.NOTICE,
      title: TemplateReader.getLanguageById(Text.LOADING_FAILED),
      content: `${TemplateReader.getLanguageById(105768)}${what}  `,
    });
  }
}

/** False for UI packages of features that are not part of this build. */
const packageExists = (name: string): boolean => loader.knows(`${ResConfig.UI_FGPackage}${name}.fui`);
