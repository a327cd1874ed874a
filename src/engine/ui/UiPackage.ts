import { Rectangle, Texture } from 'pixi.js';
import { Callback } from '../Callback';
import { loader } from '../Loader';
import { report } from '../report';
import { textures } from '../Textures';
import type { ImageData, ItemData, MovieClipData, PackageFile, SpriteData } from './PackageFormat';
import type { UiComponent } from './UiComponent';
import { uiFactory } from './UiFactory';
import type { UiObject } from './UiObject';
import type { ComponentName } from './UiShapes';

interface ItemAddress {
  pkg: UiPackage;
  item: ItemData;
}

/** A set of pictures and components that are loaded together. Items are found by name or id. */
export class UiPackage {
  private static readonly packages = new Map<string, UiPackage>();

  readonly name: string;
  readonly atlasUrls: string[];

  private readonly items = new Map<string, ItemData>();
  private readonly textures = new Map<SpriteData, Texture>();

  private constructor(
    private readonly file: PackageFile,
    folder: string,
  ) {
    this.name = file.name;
    this.atlasUrls = Array.from({ length: file.atlases }, (_, i) => `${folder}${file.name}_atlas${i}.webp`);
    for (const item of file.items) {
      this.items.set(item.name, item);
      if (item.id) this.items.set(item.id, item);
    }
  }

  /** Makes a loaded package file available by the package's name and id. Returns null if the file is damaged. */
  static add(bytes: Uint8Array, folder = 'res/fg/'): UiPackage | null {
    try {
      const pkg = new UiPackage(JSON.parse(new TextDecoder().decode(bytes)) as PackageFile, folder);
      UiPackage.packages.set(pkg.name, pkg);
      if (pkg.file.id) UiPackage.packages.set(pkg.file.id, pkg);
      return pkg;
    } catch (error) {
      report('a UI package is damaged', error);
      return null;
    }
  }

  static get(name: string): UiPackage | null {
    return UiPackage.packages.get(name) ?? null;
  }

  static remove(name: string): void {
    const pkg = UiPackage.packages.get(name);
    if (!pkg) return;
    UiPackage.packages.delete(pkg.name);
    if (pkg.file.id) UiPackage.packages.delete(pkg.file.id);
  }

  /**
   * Finds an item by its URL: 'ui://Package/item', or 'ui://' with the eight characters of a UI package id and the
   * item's id.
   */
  static itemByUrl(url: string): ItemAddress | null {
    if (!url?.startsWith('ui://')) return null;
    const address = url.slice(5);
    const slash = address.indexOf('/');
    const pkg = UiPackage.get(slash < 0 ? address.slice(0, 8) : address.slice(0, slash));
    const item = pkg?.items.get(slash < 0 ? address.slice(8) : address.slice(slash + 1));
    return pkg && item ? { pkg, item } : null;
  }

  static create(pkgName: string, itemName: string): UiObject | null {
    return UiPackage.createByUrl(`ui://${pkgName}/${itemName}`);
  }

  /** Creates a component by its address 'Package/Component', with typed children. */
  static createComponent<K extends ComponentName>(address: K): UiComponent<K> | null {
    return UiPackage.createByUrl(`ui://${address}`) as UiComponent<K> | null;
  }

  /** Creates the object that a URL names. Returns null and reports the error if there is no such item. */
  static createByUrl(url: string): UiObject | null {
    const found = UiPackage.itemByUrl(url);
    if (found) return uiFactory.createItem(found.item, found.pkg);
    const pkgName = /^ui:\/\/([^/]+)\//.exec(url)?.[1];
    const isPackageMissing = pkgName && !UiPackage.get(pkgName);
    const reason = isPackageMissing
      ? `: the package ${pkgName} is not loaded; a panel names its packages in resName`
      : '';
    report(`no UI item ${url}${reason}`);
    return null;
  }

  getItem(name: string): ItemData | null {
    return this.items.get(name) ?? null;
  }

  /** Finds an item by its URL. For an item of this UI package its name is enough. */
  find(src: string): ItemAddress | null {
    if (src.startsWith('ui://')) return UiPackage.itemByUrl(src);
    const item = this.items.get(src);
    return item ? { pkg: this, item } : null;
  }

  /** Calls `ready` with the texture of a sprite, at once or when its atlas page has been loaded. */
  texture(sprite: SpriteData, owner: ImageData | MovieClipData, ready: (texture: Texture) => void): void {
    const cached = this.textures.get(sprite);
    if (cached && !cached.destroyed) {
      ready(cached);
      return;
    }
    const url = this.atlasUrls[sprite.page];
    const loadedPage = textures.entry(url);
    if (loadedPage) ready(this.cut(sprite, owner, loadedPage.source));
    else
      loader.load(
        { url, type: 'image' },
        Callback.of(this, (ok: boolean) => ok && this.texture(sprite, owner, ready)),
      );
  }

  /** Creates the texture of a sprite: a part of the atlas page `source`. `owner` has the size before trimming. */
  private cut(sprite: SpriteData, owner: ImageData | MovieClipData, source: Texture['source']): Texture {
    const { scale } = this.file;
    // Textures are measured in units of the stage at this resolution. `owner` has these units too, a sprite has
    // pixels.
    source.resolution = scale;
    const spriteAt = (x: number, y: number) => new Rectangle(x / scale, y / scale, sprite.w / scale, sprite.h / scale);
    const isTrimmed = sprite.ox !== undefined || sprite.oy !== undefined;
    const texture = new Texture({
      source,
      frame: spriteAt(sprite.x, sprite.y),
      orig: new Rectangle(0, 0, owner.width, owner.height),
      trim: isTrimmed ? spriteAt(sprite.ox ?? 0, sprite.oy ?? 0) : undefined,
    });
    this.textures.set(sprite, texture);
    return texture;
  }
}
