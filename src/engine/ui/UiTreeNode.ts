import type { UiTree } from './UiTree';

/** An entry of a tree. A folder contains further entries. */
export class UiTreeNode {
  readonly children: UiTreeNode[] = [];
  parent: UiTreeNode | null = null;
  expanded = false;
  tree: UiTree | null = null;
  data: any = null;

  constructor(
    readonly isFolder = false,
    readonly url = '',
  ) {}

  get level(): number {
    let level = 0;
    for (let at = this.parent; at?.parent; at = at.parent) level++;
    return level;
  }

  /** The row that shows this entry now; null if there is none. */
  get cell(): any {
    return this.tree?.cellOf(this) ?? null;
  }

  addChild(node: UiTreeNode): UiTreeNode {
    node.parent = this;
    this.children.push(node);
    return node;
  }

  removeChildren(): void {
    this.children.length = 0;
  }
}
