/**
 * The drawing order of panels. A panel that was opened later has a higher position and is drawn in front. While a
 * notice holds a panel back, the position is kept under the record with which the panel opens again.
 */
export class PanelOrder {
  private readonly positions = new WeakMap<object, number>();
  /** The highest position that any panel has had. */
  last = 0;

  /** The position for a panel that opens: in front of all others, or the position that `keep` has noted. */
  positionFor(record: object | null): number {
    const keptPosition = record && this.positions.get(record);
    if (!keptPosition) return ++this.last;
    this.forget(record);
    return keptPosition;
  }

  set(panel: object, position: number): void {
    this.positions.set(panel, position);
  }

  /** Notes the panel's position for its next opening with `record`. */
  keep(panel: object, record: object): void {
    this.positions.set(record, this.positions.get(panel)!);
  }

  forget(record: object): void {
    this.positions.delete(record);
  }

  /** Whether the panel has been opened since `last` had this value. */
  isOpenedSince(panel: object, position: number): boolean {
    return this.positions.get(panel)! > position;
  }

  /** Whether panel `one` was opened before panel `other`. Always false for objects that are not panels. */
  isBefore(one: object, other: object): boolean {
    return this.positions.get(one)! < this.positions.get(other)!;
  }

  /** Index at which the panel belongs in a list: behind the panels that were opened after it. */
  placeAmong(others: readonly object[], panel: object): number {
    const firstInFront = others.findIndex((other) => this.isBefore(panel, other));
    return firstInFront < 0 ? others.length : firstInFront;
  }
}
