import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { Requests } from '../core/Requests';
import { Proto, type Reply } from '../proto/Proto';
import { poolPlayer } from './poolContents';
import { chosenFor, openChoices } from './poolEntries';
import { SSS_SLOT } from './savedWishes';
import { poolTables } from './poolTables';
import { PubData } from './PubData';
import { PubTab } from './PubTab';

const { API } = Proto;

/** Number of heroes that the player's recruit level allows him to choose permanently for the senior pool. */
export function getOptionalValue(): number {
  return openChoices(poolTables(), poolPlayer());
}

/** Hero that the player has chosen for recruit level `lv`; 0 for none. */
export function changeOptionalHero(lv: number): number {
  return chosenFor(poolTables(), poolPlayer(), lv);
}

/** Whether the hero is one of those among whom the player can choose. */
export function isOptionalHero(heroId: number): boolean {
  return poolTables().candidates.includes(heroId);
}

/** Whether the player could choose the hero and has not done so. */
export function isOptionalLock(heroId: number): boolean {
  return isOptionalHero(heroId) && !PubData.current.m_aryOptionalHero.includes(heroId);
}

export function sendOptionalHero(heroDefId: number): boolean {
  return Requests.send(API.ProtoHero_HeroOptionalHeroReq, { heroDefId }, { once: true });
}

/** Receives a hero whom the player has chosen permanently. */
export function recvOptionalHero({ heroDefId }: Reply<'ProtoHero_HeroOptionalHeroReq'>): void {
  const { m_aryOptionalHero: chosenHeroes } = PubData.current;
  if (!chosenHeroes.includes(heroDefId)) chosenHeroes.push(heroDefId);
  GameEventManager.event(GameEventType.PUB_OPTIONAL_HERO_UPDATE);
  GameEventManager.event(GameEventType.PUB_UPDATE);
}

/**
 * The player can choose heroes permanently for the senior pool. If he has not chosen any yet, chooses the hero that he
 * has wished for in `SSS_SLOT`.
 */
export function updateOptionalData(): void {
  const { m_aryOptionalHero: chosenHeroes, m_mapWish } = PubData.current;
  const wishedHero = m_mapWish.get(PubTab.Senior)?.[SSS_SLOT] ?? 0;
  const isFirstChoice = !chosenHeroes.length && getOptionalValue() > 0;
  if (isFirstChoice && isOptionalHero(wishedHero)) sendOptionalHero(wishedHero);
}
