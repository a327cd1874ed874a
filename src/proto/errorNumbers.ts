// Values of `errno` in the server's messages. All others are ids of texts that tell the player why his request was
// refused.

/** The server has carried out the request. Messages that answer no request have this value too. */
export const SUCCESS = 1;
/** The server refused the request and names no reason. */
export const REFUSED = 3;
/** The server cannot continue with this client, which must be restarted. */
export const CLIENT_MUST_RESTART = 11;
/** The session is over. The text that tells the player has the same id. */
export const SESSION_OVER = 96;
/** The server has failed at the request. */
export const SERVER_FAILED = 500;
/** The office has got another holder since the player's window was loaded. */
export const SEAT_CHANGED = 3112;
