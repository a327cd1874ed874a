import { splitList } from '../../core/splitList';
import type { Messages } from '../../generated/proto/messages';

/**
 * A chapter with the player's progress. `nMaxPassID` is what the server has sent with the whole chapter, which it also
 * does after a victory. `won` covers the moment until that message arrives.
 */
export class InstanceJDZYData {
  nID = 0;
  /** 1 if the chapter is today's, otherwise 0. */
  nOpen = 0;
  /** Id of the highest section won, as the server has sent it; chapter × 100 before the first victory. */
  nMaxPassID = 0;
  /** Ids of the enemy heroes by section. */
  mapNpc = new Map<number, number[]>();
  /** Sections won since then. */
  private readonly won = new Set<number>();

  init({ id, open, pass, heros }: Messages['ProtoCampaign.ClassicInstanceChapter']): this {
    this.nID = id;
    this.nOpen = open;
    this.nMaxPassID = pass || id * 100;
    this.mapNpc = new Map(
      Object.entries(heros).map(([section, text]) => [Number(section), splitList(text).map(Number)]),
    );
    return this;
  }

  /** Whether a section can be swept, because the player has won it. */
  isMopUp(section: number): boolean {
    return section <= this.nMaxPassID || this.won.has(section);
  }

  addMopUpID(section: number): void {
    this.won.add(section);
  }
}
