import { lockedLast, mustChoose } from './permanentChoices';
import { PubTab } from './PubTab';
import { BOX_OF_SLOT, BoxId, Choice } from './wishBoxes';
import { getWishKaku } from './wishCandidates';
import { type Box, BOXES, type Grade } from './wishRules';

/** The tabs of the window for wishes. Each tab lists the candidates of one grade. */
export class WishTabs {
  /** The tabs: one for each grade with candidates. */
  readonly m_aryBoxType: readonly Box[];
  /** Grade whose tab is open. */
  m_strBoxType: Grade;
  /** Candidates for wishes, by the id of their box. */
  private boxes = new Map<number, number[]>();

  /** Opens the tab of `wantedGrade` or, if there is none, the first one. */
  constructor(
    private readonly pool: PubTab,
    wantedGrade: string,
  ) {
    this.readCandidates();
    const hasTab = ({ id, always }: Box) => always || !!this.boxes.get(id)?.length;
    this.m_aryBoxType = (BOXES[pool] ?? []).filter(hasTab);
    const wantedTab = this.m_aryBoxType.find(({ grade }) => grade === wantedGrade);
    this.m_strBoxType = (wantedTab ?? this.m_aryBoxType[0])?.grade ?? 's';
  }

  /**
   * Reads the candidates of each grade. While the player has a permanent choice to make, only heroes whom he has not
   * chosen yet are listed.
   */
  readCandidates(): void {
    const listedHeroes = mustChoose(this.pool) ? Choice.NOT_CHOSEN_YET : Choice.ALL;
    this.boxes = getWishKaku(this.pool, listedHeroes) ?? new Map<number, number[]>();
    if (this.pool !== PubTab.Senior) return;
    const sssHeroes = this.boxes.get(BoxId.SENIOR_SSS) ?? [];
    this.boxes.set(BoxId.SENIOR_SSS, lockedLast(sssHeroes));
  }

  /** Candidates in the open tab. */
  get candidates(): readonly number[] {
    const openBox = this.m_aryBoxType[this.openIndex];
    return (openBox && this.boxes.get(openBox.id)) ?? [];
  }

  get openIndex(): number {
    return this.m_aryBoxType.findIndex(({ grade }) => grade === this.m_strBoxType);
  }

  /** Opens the tab with the candidates for a slot. */
  openFor(slot: number): void {
    const boxesOfSlot = BOX_OF_SLOT[this.pool]?.[slot] ?? [];
    const tabOfSlot = this.m_aryBoxType.find(({ id }) => boxesOfSlot.includes(id));
    if (tabOfSlot) this.m_strBoxType = tabOfSlot.grade;
  }
}
