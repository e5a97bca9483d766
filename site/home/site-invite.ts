/** Old invitations link to the home page. They now lead to the sign-up. */
if (/^#\/(?:invite\/|unlock$)/.test(location.hash)) location.replace('/community/#/join');
