import type { UiTree } from './UiTree';

/** One entry of a tree; it holds others when it is a folder. */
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

  /** The row that shows this entry now. */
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
