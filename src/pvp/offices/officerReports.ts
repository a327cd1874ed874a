import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { SysGameConfig } from '../../core/SysGameConfig';
import type { ClashMatch } from '../godOfWar/clashMatches';

const list = (text: string, separator: string) => text.split(separator).filter(Boolean);

/** Reads heroes from "id_level_…_star_…", separated by "|". */
const readHeroes = (text: string) =>
  list(text, '|').flatMap((hero) => {
    const [heroId, lv, , star, lastValue] = hero.split('_').map(Number);
    const isComplete = lastValue !== undefined;
    return isComplete ? [{ heroId, lv, star, heroQuality: 0 }] : [];
  });

/** Reads a fight from "attacker's heroes,defender's heroes,won,report". `won` is above 0 if the attacker has won. */
function readFight(text: string, battleIndex: number): ClashMatch['reports'] {
  const [attackers, defenders, won, reportId] = text.split(',');
  if (reportId === undefined) return [];
  const winValid = Number(won) > 0 ? 1 : 0;
  return [{ reportId, winValid, battleIndex, atkHeroInfo: readHeroes(attackers), defHeroInfo: readHeroes(defenders) }];
}

/**
 * Reads the report of a challenge for a city office (official post), as the player `playerUid` sees it. The server
 * sends "attacker,name,defender,name,time,…;fight;fight;…".
 */
export function officerReport(text: string, playerUid: number): ClashMatch {
  const [head, ...fightTexts] = text.split(';');
  const [attacker, attackerName, defender, defenderName, time] = head.split(',');
  const isAttacker = Number(attacker) === playerUid;
  const fights = fightTexts.flatMap(readFight);
  const hasAttackerWon = fights.filter(({ winValid }) => winValid).length > fights.length / 2;
  const isWon = isAttacker === hasAttackerWon;
  return {
    reports: fights,
    battleTime: Number(time),
    integral: isWon ? 1 : 0,
    name: isAttacker ? defenderName : attackerName,
    isAtk: isAttacker ? 1 : 0,
    uid: Number(isAttacker ? defender : attacker),
  };
}

/** Whether another player has attacked the office of `playerUid`, and the report has not been seen yet. */
export function hasUnseenAttack(reports: readonly string[], playerUid: number): boolean {
  const timesOfAttacks = reports
    .map((report) => report.split(','))
    .filter(([, , defender]) => defender === String(playerUid))
    .map(([, , , , time]) => Number(time));
  if (!timesOfAttacks.length) return false;
  const seenTimes = GameLocalStorage.getJSON<number[]>(SysGameConfig.GAME_STORAGE_OFFICERREPORT_RED_DOT) ?? [];
  return timesOfAttacks.some((time) => !seenTimes.includes(time));
}

/** Remembers that the player has seen these reports, which removes their red dot. */
export function markReportsSeen(matches: readonly ClashMatch[]): void {
  const key = SysGameConfig.GAME_STORAGE_OFFICERREPORT_RED_DOT;
  const seenBefore = GameLocalStorage.getJSON<number[]>(key) ?? [];
  const seenTimes = new Set([...seenBefore, ...matches.map(({ battleTime }) => battleTime)]);
  GameLocalStorage.setJSON(key, [...seenTimes]);
  GameEventManager.event(GameEventType.OFFICER_REPORT_REDP_UPDATE);
}
