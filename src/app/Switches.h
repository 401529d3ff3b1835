// What may stand behind the program's name. Every switch that any part of the program reads has its line
// here, or the program refuses it.
#pragma once

#include "engine/Switches.h"

inline constexpr Switch kServerSwitches[] = {
    {"-data", "<folder>", "where everything is kept"},
    {"-port", "<number>", "the first of the players' ports"},
    {"-ports", "<number>", "how many in a row"},
    {"-website", "<address>", "the website that knows the players' accounts"},
    {"-trustCertificate", "<file>", "one more certificate that websites may show"},
    {"-minClientVersionFile", "<file>", "holds the lowest version that players may have"},
    {"-krakenFounders", "<accounts>", "who may wear the title of the first Kraken pack's buyers"},
    {"-krakenShipTakenBack", "<accounts>", "who was given the Kraken event's ship by mistake"},
    {"-halloween", "<on|off>", "an event, whatever events.txt says; the same for"},
    {"-freedom", "<on|off>", ""},
    {"-marduk", "<on|off>", ""},
    {"-halloween_puzzle_skin_id", "<number>", "the design that Halloween's puzzle brings"},
    {"-auditMaxMB", "<number>", "how large the audit folder may grow"},
    {"-coinQueue", "<folder>", "where the website leaves coins that it has sold; the same for"},
    {"-premiumQueue", "<folder>", ""},
    {"-starterPackQueue", "<folder>", ""},
    {"-checkoutDomain", "<domain>", "of the pages on which coins are paid"},
    {"-siteApi", "<address>", "where your website speaks with the server"},
    {"-siteKeyFile", "<file>", "the key by which it knows the server; the same for leaderboards:"},
    {"-gameKeyFile", "<file>", ""},
    {"-loadtest", "", "admits bots"},
    {"-loadtest-allow-release", "", "says the same once more, to an optimised program"},
    {"-loadtestlog", "<folder>", "where tables of the load test go"},
    {"-botTokenPrefix", "<text>", "the secret by which the server knows bots"},
    {"-loginlatency", "<seconds>", "lets bots wait as if a website had to confirm them"},
    {"-fakeip", "<account>=<address>,…", "gives accounts addresses"},
};

inline constexpr Switch kGameSwitches[] = {
    {"-connect", "<address>", "the server, with its port when that is not 7777"},
    {"-website", "<address>", "the website that knows your account"},
    {"-trustCertificate", "<file>", "one more certificate that websites may show"},
    {"-serverKey", "<key>", "lets nobody else pose as the server"},
    {"-checkoutDomain", "<domain>", "of the pages on which coins are paid"},
    {"-data", "<folder>", "where your settings and saved accounts are kept"},
    {"-registerUrl", "<address>", "the page that makes accounts"},
    {"-forgotPasswordUrl", "<address>", "the page that renews passwords"},
    {"-downloadUrl", "<address>", "the page that has the newest version"},
    {"-websiteUrl", "<address>", "the page behind the button \"Corvane\""},
    {"-discordUrl", "<address>", "a page of your community; the same for"},
    {"-youtubeUrl", "<address>", ""},
    {"-facebookUrl", "<address>", ""},
    {"-instagramUrl", "<address>", ""},
    {"-deviceSalt", "<text>", "masks the saved sessions of this device"},
    {"-seaLife", "", "dolphins swim by now and then"},
    {"-mobiletest", "", "controls for fingers, while you use them"},
    {"-inputmodetest", "", "with it: they neither come nor go by themselves"},
    {"-crvQaRun", "<name>", "names the folder of a test run"},
};

inline constexpr Switch kBotSwitches[] = {
    {"-bot", "<number>", "which bot it is, 1 to 9999"},
    {"-server", "<address>", "its server"},
    {"-botname", "<name>", "its name"},
    {"-botfps", "<number>", "its frames a second"},
    {"-botselect", "", "it aims as a click does, with a ring round its target"},
    {"-botTokenPrefix", "<text>", "the secret by which the server knows bots"},
    {"-loadtestlog", "<folder>", "where its tables go"},
    {"-data", "<folder>", "where it keeps what players keep"},
    {"-crvQaRun", "<name>", "names the folder of a test run"},
};
