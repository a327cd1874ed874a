/*
 * Converts a challenge's text into a ClashMatch seen from `playerUid`: the first section names
 * both sides, the later ones are fights, and the overall winner is counted from these.
 */
import type { ClashMatch } from './GodOfWarReport';

const list = (text: string, separator: string) => text.split(separator).filter(Boolean);

/** Reads heroes from "id_level_…_star_…", separated by "|". */
const heroes = (text: string) =>
  list(text, '|').flatMap((hero) => {
    // `rest` only proves that a fifth field exists; shorter entries are dropped.
    const [heroId, lv, , star, rest] = hero.split('_').map(Number);
    return rest === undefined ? [] : [{ heroId, lv, star, heroQuality: 0 }];
  });

/**
 * Reads the report of a challenge for a city office (official post). The server sends
 * "attacker,name,defender,name,time,…;heroes,heroes,won,report;…".
 */
export function officerReport(text: string, playerUid: number): ClashMatch {
  const [head, ...fights] = text.split(';');
  const [attacker, attackerName, defender, defenderName, time] = head.split(',');
  const isAtk = Number(attacker) === playerUid;
  const reports = fights.flatMap((fight, battleIndex) => {
    const [ours, theirs, won, reportId] = fight.split(',');
    // Incomplete fights are skipped, but `battleIndex` still counts them.
    if (reportId === undefined) return [];
    return [
      {
        reportId,
        winValid: Number(won) > 0 ? 1 : 0,
        battleIndex,
        atkHeroInfo: heroes(ours),
        defHeroInfo: heroes(theirs),
      },
    ];
  });
  // The attacker needs more than half: 2 of 3 wins, 2 of 4 does not, and without reports the
  // defender wins.
  const attackerWon = reports.filter(({ winValid }) => winValid).length > reports.length / 2;
  return {
    reports,
    battleTime: Number(time),
    integral: isAtk === attackerWon ? 1 : 0,
    name: isAtk ? defenderName : attackerName,
    isAtk: isAtk ? 1 : 0,
    uid: Number(isAtk ? defender : attacker),
  };
}
