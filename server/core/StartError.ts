/** What went wrong at the start, in words for whoever started the server. */
export class StartError extends Error {}
