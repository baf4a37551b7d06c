/*
 * Measures four bulk operations on 150,000 import rows: insert, update, ordered read and delete.
 * The database is a child process, so the CPU time printed after each step is this process's own,
 * next to the elapsed time and the longest delay of the event loop.
 */
import { test } from "vitest";
import mongoose, { Types } from "mongoose";
import { monitorEventLoopDelay } from "node:perf_hooks";
import { useTestSettings } from "../testing/settings.ts";
import { TimesheetImportRows } from "../records/timesheetImportRows.ts";
import { connectDatabase, prepareCollections } from "../platform/database.ts";
import { spawn } from "node:child_process";

test("db", async () => {
  useTestSettings();
  const child = spawn(process.execPath, ["--import","tsx","--conditions=quorvex","--input-type=module","-e",`import {start} from "/work/main/local/docdb/src/index.ts"; const s=await start(); console.log(s.uri)`],{cwd:"/work/main",stdio:["ignore","pipe","inherit"]});
  // The child prints its address once it has started, so the first output also tells that it is
  // ready.
  const uri = await new Promise<string>(r=>child.stdout.once("data",d=>r(String(d).trim())));
  await connectDatabase(uri+"x"); await prepareCollections();
  const importId=new Types.ObjectId(), companyId=new Types.ObjectId();
  // This is the driver's collection: Mongoose neither casts nor validates what goes through it.
  const col=TimesheetImportRows.collection;
  const h = monitorEventLoopDelay({resolution:5}); h.enable();
  // Each call of `cpu` gives the milliseconds used since the one before and starts a new count.
  let t=performance.now(); let c=process.cpuUsage(); const cpu=()=>{const u=process.cpuUsage(c); c=process.cpuUsage(); return " cpu "+Math.round((u.user+u.system)/1000);};
  for(let p=0;p<150;p++){
    const docs=Array.from({length:1000},(_,i)=>({importId,companyId,rowNo:p*1000+i+1,cells:["E1001","AB123456C","Joan Baker","26/10/2026","09:00","17:30",30,null,"Normal"],status:"raw",expiresAt:new Date()}));
    await col.insertMany(docs as never,{ordered:false});
  }
  console.log("insert", performance.now()-t, h.max/1e6, cpu()); h.reset(); t=performance.now();
  for(let p=0;p<150;p++){
    // Every filter hits one row inserted above. 540 and 1050 are 09:00 and 17:30 in minutes after
    // midnight; their difference of 510 less the 30 in the cells makes 480.
    const ops=Array.from({length:1000},(_,i)=>({updateOne:{filter:{importId,rowNo:p*1000+i+1},update:{$set:{payrollId:"E1001",nino:"AB123456C",displayName:"Joan Baker",date:"2026-10-26",start:540,end:1050,periodStart:null,periodEnd:null,entries:[{kind:"normal",code:"Normal",minutes:480,ratePence:null,multiplier:null,amountPence:null}],issues:[],status:"matched",employeeId:companyId,matchedBy:"payrollId"}}}}));
    await col.bulkWrite(ops as never,{ordered:false});
  }
  console.log("update", performance.now()-t, h.max/1e6, cpu()); h.reset(); t=performance.now();
  let n=0; for await (const d of col.find({importId}).sort({rowNo:1}).project({cells:1}).batchSize(1000)) n+=d.cells.length;
  console.log("read", performance.now()-t, h.max/1e6, cpu()); h.reset(); t=performance.now();
  await col.deleteMany({importId});
  console.log("delete", performance.now()-t, h.max/1e6, cpu());
  await mongoose.disconnect(); child.kill();
}, 120000);
