// The protocol's official client plays the board and two phones. Whatever it does not get as it expects ends this
// with an error.
import assert from "node:assert/strict";
import { HubConnectionBuilder, LogLevel } from "@microsoft/signalr";

const service = process.argv[2];

async function negotiate(role, body) {
  const response = await fetch(new URL("api/v1/negotiate", service), {
    method: "POST",
    headers: { "Content-Type": "application/json", ...(role && { "x-ms-signalr-user-role": role }) },
    body: JSON.stringify(body),
  });
  return response.ok ? response.json() : response.status;
}

/// A line that remembers what it hears.
async function connect(ticket, events) {
  const line = new HubConnectionBuilder()
    .withUrl(ticket.serviceUrl, { accessTokenFactory: () => ticket.accessToken })
    .withAutomaticReconnect(events.includes("addVote") ? [100] : [])
    .configureLogging(LogLevel.None)
    .build();
  const heard = [];
  const waiting = [];
  const take = (message) => { waiting.length ? waiting.shift()(message) : heard.push(message); };
  for (const event of events) line.on(event, (...values) => take([event, ...values]));
  line.next = () => (heard.length ? heard.shift() : new Promise((resolve) => waiting.push(resolve)));
  await line.start();
  return line;
}

assert.equal(await negotiate("", { SessionName: "a", UserName: "b" }), 401);
const session = await negotiate("admin", { SessionName: "Spring show", UserName: "Kova-1.0.0" });
const board = await connect(session, ["sessionUsersChanged", "sessionUser", "addVote"]);

const join = async (name) => connect(
  await negotiate("user", { SessionName: session.sessionName, UserName: name, UserId: name.toLowerCase() }),
  ["StopActivity", "SessionInfo", "whoareyou"]);
const ada = await join("Ada");
const [, { newUser }] = await board.next();
assert.equal(newUser.userName, "Ada");
const bo = await join("Bo 🦊");
const [, { newUser: second }] = await board.next();
assert.equal(second.userName, "Bo 🦊");

// The seven methods, in any letter case, and what follows from them.
assert.equal(await board.invoke("BroadcastAll", "StopActivity"), true);
assert.deepEqual(await ada.next(), ["StopActivity"]);
assert.deepEqual(await bo.next(), ["StopActivity"]);
assert.equal(await board.invoke("broadcastDataAll", "SessionInfo", "{}"), true);
assert.deepEqual(await ada.next(), ["SessionInfo", "{}"]);
assert.deepEqual(await bo.next(), ["SessionInfo", "{}"]);
assert.equal(await board.invoke("BroadcastDataTo", second.connectionId, "SessionInfo", '{"name":"é"}'), true);
assert.deepEqual(await bo.next(), ["SessionInfo", '{"name":"é"}']);
const { fileId, uri } = await board.invoke("GetUploadUri", { contentType: "text/plain" });
const put = (headers) => fetch(uri, { method: "PUT", headers, body: "Hello" });
assert.equal((await put({ "Content-Type": "text/plain" })).status, 400);
const blob = { "Content-Type": "text/plain", "Content-Disposition": "inline; size=5" };
const asBlob = { "x-ms-blob-type": "BlockBlob", "x-ms-blob-content-type": "text/plain", "x-ms-blob-content-disposition": "inline; size=5" };
assert.equal((await put({ ...blob, ...asBlob })).status, 201);
const download = await board.invoke("GetDownloadUri", { fileId });
assert.equal(await (await fetch(download.uri)).text(), "Hello");
assert.equal(await board.invoke("DeleteFile", { fileId }) ?? null, null);
await assert.rejects(board.invoke("DeleteFile", { fileId }), /cannot do that/);

// What a phone sends carries its name.
await ada.invoke("Send", "addVote", 3);
const [event, vote] = await board.next();
assert.equal(event, "addVote");
assert.deepEqual(JSON.parse(vote), { userId: "ada", data: 3 });

const gone = new Promise((resolve) => bo.onclose(resolve));
assert.equal(await board.invoke("CloseConnection", second.connectionId), true);
const [, { oldUser }] = await board.next();
assert.equal(oldUser.connectionId, second.connectionId);
await gone;

// Whoever started this cuts the board's line when it reads the next word.
const back = new Promise((resolve, reject) => { board.onreconnected(resolve); board.onclose(reject); });
console.log("cut");
await back;
await board.invoke("BroadcastAll", "whoareyou");
await ada.next();
await ada.invoke("Introduce");
assert.equal((await board.next())[1].userId, "ada");
process.exit(0);
