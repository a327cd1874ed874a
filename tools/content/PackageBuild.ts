import { join } from 'node:path';
import { SourceError } from '../../server/core/SourceError';
import type { ItemData, PackageFile } from '../../src/engine/ui/PackageFormat';
import { ATLAS_SCALE } from './atlas';
import { ComponentBuilder } from './component';
import type { ShapeOf } from './elements';
import { FOLDER } from './packageFiles';
import { PackagePictures } from './PackagePictures';
import type { Header, PackageSource, PackageSources } from './PackageSources';
import { hasSign, sign } from './signs';
import { SKINS } from './skins';

export interface BuiltPackage {
  file: PackageFile;
  /** The pictures of the package, joined into a few large ones. */
  pages: Buffer[];
  shapes: Map<string, ShapeOf>;
  /** Packages whose components this one uses. When one of them changes, this package is built again too. */
  uses: Set<string>;
}

/**
 * Builds one UI package. First `run` builds the components. They ask for other components, emblems and texts, and so
 * determine which pictures the package needs. Then it draws these pictures.
 */
export class PackageBuild {
  private readonly usedPackages = new Set<string>();
  /** Emblems that the components show, by the names of their pictures. */
  private readonly emblems = new Map<string, { icon: string; tone: string; size: number }>();
  /** Names of the items of Common that become part of this package. */
  private readonly commonItems: Set<string>;

  constructor(
    private readonly sources: PackageSources,
    private readonly source: PackageSource,
    private readonly language: ReadonlyMap<number, string>,
  ) {
    // Common always contains all frames, since other packages show them.
    this.commonItems = new Set(source.name === 'Common' ? Object.keys(SKINS) : []);
  }

  async run(): Promise<BuiltPackage> {
    const { name, id, components, isShownBeforeCommon } = this.source;
    const builder = new ComponentBuilder({
      pkg: name,
      find: (src) => this.useItem(src),
      icon: (icon, tone, size) => this.useEmblem(icon, tone, size),
      language: (textId) => this.language.get(textId),
    });
    for (const component of components) builder.build(component.root, component.name);
    if (isShownBeforeCommon) this.copyFromCommon(builder);

    const { pages, items } = await this.pictures().pack();
    items.push(...builder.built.map(({ data }) => data));
    needDifferentNames(name, items);
    return {
      file: { format: 1, name, id, atlases: pages.length, scale: ATLAS_SCALE, items },
      pages,
      shapes: new Map(builder.built.map(({ data, shape }) => [data.name, shape])),
      uses: this.usedPackages,
    };
  }

  /** Called when a component shows another component or a picture: finds it, and notes that the package needs it. */
  private useItem(src: string): Header | null {
    const found = this.sources.find(this.source.name, src);
    if (!found) return null;
    const { owner, item, header } = found;
    this.usedPackages.add(owner);
    const needsCopy = this.source.isShownBeforeCommon && owner === 'Common';
    if (!needsCopy) return header;
    // `copyFromCommon` makes the copy.
    this.commonItems.add(item);
    return { ...header, url: `ui://${this.source.name}/${item}` };
  }

  /** Called when a component shows an emblem: returns the name of its picture, or null if there is no such emblem. */
  private useEmblem(icon: string, tone: string, size: number): string | null {
    if (!hasSign(icon)) return null;
    const name = `i_${icon.replace(/\W+/g, '-')}_${tone}`;
    // Elements of different sizes share one picture, which has the largest size.
    const existing = this.emblems.get(name);
    if (existing) existing.size = Math.max(existing.size, size);
    else this.emblems.set(name, { icon, tone, size });
    return name;
  }

  /** Adds copies of the components of Common that this package uses. */
  private copyFromCommon(builder: ComponentBuilder): void {
    const common = this.sources.get('Common');
    // A copy may use further items. Building it adds them to `commonItems`, and this loop then reaches them too.
    for (const item of this.commonItems) {
      const component = common.components.find(({ name }) => name === item);
      if (component) builder.build(component.root, item);
    }
  }

  /** The frames and emblems that the components use, and the pictures of package.xml. */
  private pictures(): PackagePictures {
    const pictures = new PackagePictures();
    for (const [name, { width, height, svg, grid, density }] of Object.entries(SKINS))
      if (this.commonItems.has(name)) pictures.addImage({ name, width, height, density, body: svg }, { grid });
    for (const [name, { icon, tone, size }] of this.emblems) pictures.addImage(sign(icon, tone, name, size));
    for (const picture of this.source.pictures) pictures.addElement(picture);
    if (this.source.isShownBeforeCommon)
      for (const picture of this.sources.get('Common').pictures)
        if (this.commonItems.has(picture.attrs.name)) pictures.addElement(picture);
    return pictures;
  }
}

function needDifferentNames(name: string, items: ItemData[]): void {
  const names = new Set<string>();
  for (const item of items) {
    if (names.has(item.name))
      throw new SourceError(join(FOLDER, name), 1, `two things of this package are called "${item.name}"`);
    names.add(item.name);
  }
}
