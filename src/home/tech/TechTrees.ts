import { TemplateReader } from '../../core/TemplateReader';
import { treePercent, treeStars } from './techRules';

/** Highest number of layers in a technology tree, and of technologies in a layer. */
const LAYERS = 30;
const PLACES = 10;

export interface TreeTech {
  layer: number;
  techID: number;
  techLevel: number;
  techMaxLevel: number;
}

export const treeRow = (id: number) => TemplateReader.getTemplateById(TemplateReader.TECH_TREE, id);

/** The trees in which the technologies are arranged, and how far the player has come in each of them. */
export abstract class TechTrees {
  /** The level that the player has researched; 0 for none. */
  abstract getTechLevel(techID: number): number;

  /** Ids of the technology trees. */
  getTechTreeRoot(): number[] {
    return TemplateReader.getTemplateArray(TemplateReader.TECH_TREE)
      .filter((row) => row.root === 1)
      .map((row) => row.id);
  }

  /**
   * The technologies of a tree, layer by layer. The id of a technology consists of the tree, the layer and its place
   * there: 10302 is the second technology in layer 3 of tree 1.
   */
  getTechTree(root: number): TreeTech[] {
    const tree: TreeTech[] = [];
    for (let layer = 1; layer <= LAYERS; layer++) {
      const layerID = 10000 * root + 100 * layer;
      const hasLayer = !!treeRow(layerID + 1);
      if (!hasLayer) break;
      for (let place = 1; place <= PLACES; place++) {
        const techID = layerID + place;
        const row = treeRow(techID);
        if (!row) break;
        tree.push({ layer, techID, techLevel: this.getTechLevel(techID), techMaxLevel: row.level });
      }
    }
    return tree;
  }

  /** Percentage of a tree's levels that the player has researched. */
  getTechPercent(root: number): number {
    const tree = this.getTechTree(root);
    const levels = tree.reduce((sum, { techLevel }) => sum + techLevel, 0);
    const allLevels = tree.reduce((sum, { techMaxLevel }) => sum + techMaxLevel, 0);
    return treePercent(levels, allLevels);
  }

  /** The same as a share from 0 to 1. (`TemplateReader.getTechProgress` reads the row of a level.) */
  getTechProgress(root: number): number {
    return this.getTechPercent(root) / 100;
  }

  /** Number of stars that a tree shows, up to 5. */
  getTechStarLevel(root: number): number {
    return treeStars(this.getTechPercent(root));
  }

  /** Power that the player has by a technology, by all those of a tree, or by all technologies if no id is given. */
  getTechPower(techOrTree = 0): number {
    // Trees have the ids 1, 2 and so on, and technologies ids such as 10302.
    const isTech = techOrTree >= 100;
    if (isTech) return TemplateReader.getTechProgress(techOrTree, this.getTechLevel(techOrTree))?.power ?? 0;
    const trees = techOrTree ? [techOrTree] : this.getTechTreeRoot();
    return trees
      .flatMap((tree) => this.getTechTree(tree))
      .reduce((sum, { techID }) => sum + this.getTechPower(techID), 0);
  }
}
