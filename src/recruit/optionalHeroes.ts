import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { poolPlayer } from './poolContents';
import { chosenFor, openChoices } from './poolRules';
import { poolTables } from './poolTables';
import { PubData } from './PubData';
import { PubTab } from './PubTab';

const { API } = Proto;

/** Index of the senior pool's wish slot for an SSS hero. */
const LAST_SLOT = 3;

export function getOptionalValue(): number {
  return openChoices(poolTables(), poolPlayer());
}

export function changeOptionalHero(lv: number): number {
  return chosenFor(poolTables(), poolPlayer(), lv);
}

export function isOptionalHero(heroId: number): boolean {
  return poolTables().candidates.includes(heroId);
}

export function isOptionalLock(heroId: number): boolean {
  return isOptionalHero(heroId) && !PubData.current.m_aryOptionalHero.includes(heroId);
}

export function sendOptionalHero(heroDefId: number): boolean {
  return Requests.send(API.ProtoHero_HeroOptionalHeroReq, { heroDefId }, { once: true });
}

export function recvOptionalHero({ heroDefId }: Reply<'ProtoHero_HeroOptionalHeroReq'>): void {
  const { m_aryOptionalHero: chosen } = PubData.current;
  if (!chosen.includes(heroDefId)) chosen.push(heroDefId);
  GameEventManager.event(GameEventType.PUB_OPTIONAL_HERO_UPDATE);
  GameEventManager.event(GameEventType.PUB_UPDATE);
}

/**
 * The player can choose heroes permanently for the senior pool. If he has not chosen any yet, chooses the hero that he
 * has wished for in `LAST_SLOT`.
 */
export function updateOptionalData(): void {
  const { m_aryOptionalHero: chosen, m_mapWish } = PubData.current;
  const wished = m_mapWish.get(PubTab.Senior)?.[LAST_SLOT] ?? 0;
  if (!chosen.length && getOptionalValue() > 0 && isOptionalHero(wished)) sendOptionalHero(wished);
}
