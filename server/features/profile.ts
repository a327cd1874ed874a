/*
 * Handles a player's portrait, gift codes and settings. Each is kept with the player, and a
 * request is checked before anything changes.
 */
import { on } from '../handlers';
import { heroes } from '../heroes';
import { profile } from '../profile';
import { need } from '../Refusal';
import { give } from '../rewards';

const NO_SUCH_HERO = 106022;
const UNKNOWN_CODE = 1011009;
const USED_CODE = 1011010;

/** Each player can redeem each code once. */
const CODES: Record<string, string> = {
  WELCOME: '3:10001:200,3:20078:10,3:20091:10',
  HEROES2026: '3:20092:20,3:10002:50000',
};

on('ProtoPlayer_PlayerChangeIconReq', ({ iconId }, { player }) => {
  // Icon numbers are hero ids, and only a hero the player owns will do.
  need(Object.values(heroes(player)).some((hero) => hero.id === iconId), NO_SUCH_HERO);
  profile(player).icon = iconId;
});

on('ProtoPlayer_PlayerActivateGiftReq', ({ code }, context) => {
  // ' welcome ' becomes 'WELCOME', and the list of used codes holds this form, so typing it
  // differently doesn't redeem it twice.
  const key = code.trim().toUpperCase();
  const used = context.player.slice('giftCodes', () => ({ codes: [] as string[] }));
  need(Object.hasOwn(CODES, key), UNKNOWN_CODE);
  need(!used.codes.includes(key), USED_CODE);
  used.codes.push(key);
  give(context, CODES[key]);
  return {};
});

// Only settings the player has once set are listed.
on('ProtoServer_SystemConfigurationReq', (_request, { player }) => ({
  systemConfiguration: Object.entries(player.slice<Record<string, number>>('settings', () => ({}))).map(([type, status]) => ({ defineType: Number(type), checkStatus: status })),
}));

on('ProtoServer_SetSystemConfigurationReq', ({ defineType, checkStatus }, { player }) => {
  need(defineType <= 8, 3);
  player.slice<Record<string, number>>('settings', () => ({}))[defineType] = checkStatus;
  return { systemConfiguration: { defineType, checkStatus } };
});
