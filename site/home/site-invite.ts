/** Invitations of old led to the home page; they end at the sign-up now. */
if (/^#\/(?:invite\/|unlock$)/.test(location.hash)) location.replace('/community/#/join');
